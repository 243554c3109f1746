import type { WordTable } from './en';

export default {
  // Icon buttons
  back: 'Retour',
  settings: 'Réglages',
  signOut: 'Se déconnecter',
  showPassword: 'Afficher le mot de passe',
  torchOn: 'Allumer la lampe',
  torchOff: 'Éteindre la lampe',
  close: 'Fermer',
  loading: 'Chargement',

  // Answers of the server
  otherValues: 'Le serveur a enregistré d’autres valeurs que celles envoyées. Veuillez les vérifier.',

  // Interval plans
  wateringDaily: 'Arroser tous les jours',
  wateringEveryDays: 'Arroser tous les {days} jours',
  nextWateringToday: "La prochaine irrigation aura lieu aujourd'hui",
  nextWateringTomorrow: 'La prochaine irrigation aura lieu demain',
  nextWateringInDays: 'La prochaine irrigation aura lieu {days} jours plus tard',

  // Device list
  gatewayDetails: 'Détails du Gateway',
  more: 'Plus',
  showAllDevices: 'Afficher tous les appareils',
  showOneDevice: 'Afficher un appareil à la fois',
  flowMeterOff: 'Débitmètre non connecté',
  help: 'Aide',
  shop: 'Boutique',
  writeReview: 'Écrire un avis',
  contact: 'Nous contacter',
  notifications: 'Notifications',
  deviceGone: 'Cet appareil n’est plus associé à aucun de vos Gateways.',

  // Details, notifications, pictures
  socialPage: '{companyName}@Facebook',
  news: 'Nouveautés',
  reverseOrder: 'Inverser l’ordre',
  deleteNotifications: 'Supprimer les notifications',
  gatewayGone: 'Ce Gateway n’appartient plus au compte.',
  modeActive: 'Actif',
  modePaused: 'En pause',
  masterValve: 'Vanne principale',
  zoneValves: 'Vannes de zone',

  // Contractors, sign-out
  callingCode: 'Indicatif du pays',
  noClientPassword:
    'Cette application ne peut pas créer de comptes clients : il lui manque leur mot de passe initial. Veuillez nous contacter.',
  passwordStays:
    "Le mot de passe n'a pas pu être supprimé de ce téléphone. Vous serez peut-être connecté automatiquement la prochaine fois.",

  // Settings
  removeNamed: 'Supprimer {name}',
  removesWithPlans: 'Vous supprimez ainsi, avec tous les plans d’arrosage : {names}',
  powerOffDevices: 'Éteignez les arroseurs. Sinon, ils continueront d’arroser.',
  keepPlans: 'Pour conserver les plans d’arrosage, choisissez plutôt le transfert vers un autre Gateway.',
  keepPlansLater:
    'Pour conserver les plans d’arrosage, ajoutez d’abord un autre Gateway à ce compte, puis choisissez le transfert vers celui-ci.',
  masterValveFirst:
    'Tant que le Gateway est hors ligne, cette liste ne peut pas être modifiée : transférez ou supprimez d’abord la vanne principale.',
  contactsStay:
    'Les e-mails d’alerte d’anomalie de {gateway} ne sont pas envoyés à {names}. Veuillez vérifier « {page} » pour ce Gateway.',
  contactRemains:
    '{name} reçoit encore les e-mails d’alerte d’anomalie de {gateways}. Veuillez vérifier « {page} » pour chaque Gateway concerné.',
  sharesNothing: 'Plus aucun Gateway n’est partagé avec : {names}. Veuillez en choisir un sous « {page} ».',
  showNamed: 'Afficher à nouveau {name}',

  // Instant watering
  noBatchDevice:
    'Aucun appareil ne peut participer pour le moment. Il doit être connecté, non masqué, et ne pas être une vanne principale.',
  leftOutOfBatch:
    'Le démarrage depuis cette page laisse de côté : {names}. Un appareil doit être connecté, non masqué, et ne pas être une vanne principale.',
  lastStartGoesOn:
    'L’arrosage du dernier démarrage n’est pas encore terminé : {names}. Voulez-vous l’arrêter avant le nouveau démarrage ?',
  sharedSettings: 'Ces réglages valent aussi pour les raccourcis portant le même numéro : {names}.',
  clockUnknown: "L'heure locale de ce Gateway n'est pas encore connue. Veuillez réessayer dans un instant.",
  addRun: 'Ajouter un arrosage',
  removeRun: 'Supprimer le dernier arrosage',

  // Order, radio
  moveUp: 'Déplacer {name} vers le haut',
  moveDown: 'Déplacer {name} vers le bas',
  noStopMeanwhile:
    'Tant que les appareils n’ont pas trouvé le nouveau canal, l’arrosage ne peut pas être arrêté : {names}',
  txPowerNew: "Nouvelle puissance d'émission",
  txPowerRange: "La puissance d'émission est un nombre entier entre 13 (minimum) et 21 (maximum).",
  txPowerNow: "La puissance d'émission actuelle est {txp}.",

  // Watering history
  lowTempSkip: 'Arrêt froid',
  savedNotSent: "Le fichier a été enregistré, mais aucune application de messagerie n'a pu être ouverte.",

  // Flow monitoring
  flowAxis: 'Débit',
  timeAxis: 'Temps',
  startDelay: 'Délai de départ',
  flowSegment: 'Segment',
  wateringCycle: 'Cycle d’arrosage',
  volumesInNewUnit:
    'Veuillez vérifier les volumes d’eau sur la page « {page} » : les chiffres sont restés les mêmes, mais l’unité a changé.',
  flowUnwatched: 'Les nouveaux arrosages ne sont pas surveillés tant que cette alerte n’est pas acquittée.',
  dismissFirst: 'Acquittez d’abord l’alerte de cet appareil. Action interrompue.',
  priceInNewUnit: 'Veuillez vérifier le prix de l’eau : le chiffre est resté le même, mais l’unité a changé.',
  changesAccountOf: 'Cela modifie le compte de {name}.',

  // Weather
  rainHoursForAll: 'Les heures valent pour tous les appareils du Gateway.',
  sunny: 'Dégagé',
  partlyCloudy: 'Partiellement nuageux',
  cloudy: 'Nuageux',
  fog: 'Brouillard ou brume',
  wind: 'Vent',
  storm: 'Tempête',
  thunderstorm: 'Orage',
  rain: 'Pluie',
  snow: 'Neige',
  sleet: 'Neige fondue',
  hail: 'Grêle',
  heat: 'Forte chaleur',

  // Anti-freeze protection
  preview: 'Aperçu',
  longerFlushes: 'Purges plus longues par grand froid',

  // Adjusted and copied plans
  shorter: 'Plus court',
  longer: 'Plus long',
  withoutAdjustment: 'Revenir aux durées sans ajustement',
  otherPlanActive: 'Un autre plan d’arrosage a été activé entre-temps.',
  planGone: "Ce plan d'arrosage a été supprimé entre-temps.",
  planChanged: 'Ce plan d’arrosage a été modifié entre-temps.',
  adjustActivates: 'Pour ajuster ce plan d’arrosage, il faut l’activer.',
  settingsCopied: 'Les réglages de pluie, de température et d’arrêt automatique sont copiés aussi.',

  // Direct access on the home network
  emailChaOk: 'Votre adresse e-mail a été modifiée.',
  wdi: 'L’affichage de l’historique d’arrosage a été modifié.',
  gotoas: 'Impossible d’ouvrir la boutique d’applications. Veuillez y chercher vous-même la mise à jour.',
  gatewaySilent:
    'Le Gateway ne répond pas sur le réseau domestique. Vérifiez qu’il est allumé et que votre téléphone est sur le même réseau.',
  upgradeUnderWay: 'Un Gateway est en cours de mise à jour. Veuillez attendre la fin de l’opération.',
  mUpdated: '{plan} : activé.',
  mUpdateda: '{plan} : modifié et activé.',
  wateringEven: 'Le plan des jours pairs a été activé.',
  wateringOdd: 'Le plan des jours impairs a été activé.',
  rhythmFrom: '{rhythm} à partir du {date}.',
  thisMonthOnly:
    'Le Gateway n’a reçu que le mois en cours. Les autres mois ne sont pas enregistrés : saisissez-les à nouveau lorsqu’ils commencent.',
  wholeMinutesOnly:
    'Ce plan arrose par volume ou à la seconde près. Sur le réseau domestique, un Gateway n’accepte que des minutes entières : ce plan ne peut donc être modifié et envoyé que par le cloud.',
  pauseWatering2: 'Pour l’arrêter, activez l’arrosage instantané avec son interrupteur sur OFF.',
  planIsOff:
    'Le plan d’arrosage de cet appareil est maintenant désactivé. Pour l’utiliser à nouveau, activez-le ou, tant que le Gateway n’est pas connecté au cloud, saisissez-le à nouveau.',
  planMayBeOff:
    'Si cet appareil avait un plan d’arrosage, ce plan est maintenant désactivé. Pour l’utiliser à nouveau, activez-le ou, tant que le Gateway n’est pas connecté au cloud, saisissez-le à nouveau.',
  delTimerOk: 'Le plan d’arrosage a été retiré de votre Gateway.',
  doBack:
    'Revenir ensuite au plan d’arrosage (un démarrage sur le réseau domestique efface malgré tout le plan du Gateway)',
  pausePre: 'Voulez-vous vraiment mettre tous les appareils en pause ?',
  pausePre2: 'Voulez-vous vraiment mettre l’appareil en pause ?',
  pausedAll: 'Les plans d’arrosage de tous les appareils sont en pause.',
  pausedOne: 'Le plan d’arrosage de l’appareil est en pause.',
  goOnWatering: 'L’arrosage continue, car il ne peut pas être mis en pause depuis cette page : {names}.',
  pausedOthers: 'Tous les autres sont en pause.',
  stayPaused: 'La pause continue, car elle ne peut pas être levée depuis cette page : {names}.',
  resumedOthers: 'Tous les autres ont repris.',
  resumedAll: 'Les plans d’arrosage de tous les appareils ont repris.',
  resumedOne: 'Le plan d’arrosage de l’appareil a repris.',
} satisfies WordTable;
