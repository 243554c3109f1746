import type { WordTable } from './en';

export default {
  // Icon buttons
  back: 'Zurück',
  settings: 'Einstellungen',
  signOut: 'Abmelden',
  showPassword: 'Passwort anzeigen',
  torchOn: 'Licht einschalten',
  torchOff: 'Licht ausschalten',
  close: 'Schließen',
  loading: 'Wird geladen',

  // Answers of the server
  otherValues: 'Auf dem Server sind andere Werte gespeichert, als gesendet wurden. Bitte prüfen Sie die Werte.',

  // Interval plans
  wateringDaily: 'Bewässerung täglich',
  wateringEveryDays: 'Bewässerung alle {days} Tage',
  nextWateringToday: 'Die nächste Bewässerung erfolgt heute',
  nextWateringTomorrow: 'Die nächste Bewässerung erfolgt morgen',
  nextWateringInDays: 'Die nächste Bewässerung erfolgt {days} Tage später',

  // Device list
  gatewayDetails: 'Gateway-Details',
  more: 'Mehr',
  showAllDevices: 'Alle Geräte anzeigen',
  showOneDevice: 'Geräte einzeln anzeigen',
  flowMeterOff: 'Durchflussmesser nicht angeschlossen',
  help: 'Hilfe',
  shop: 'Shop',
  writeReview: 'Bewertung schreiben',
  contact: 'Kontakt',
  notifications: 'Push-Nachrichten',
  deviceGone: 'Dieses Gerät gehört zu keinem Ihrer Gateways mehr.',

  // Details, notifications, pictures
  socialPage: '{companyName}@Facebook',
  news: 'Neuigkeiten',
  reverseOrder: 'Reihenfolge umkehren',
  deleteNotifications: 'Push-Nachrichten löschen',
  gatewayGone: 'Dieses Gateway gehört nicht mehr zum Konto.',
  modeActive: 'Aktiv',
  modePaused: 'Pausiert',
  masterValve: 'Hauptventil',
  zoneValves: 'Zonenventile',

  // Contractors, sign-out
  callingCode: 'Ländervorwahl',
  noClientPassword:
    'Diese App kann keine Kundenkonten anlegen: Ihr fehlt das Anfangspasswort dafür. Bitte kontaktieren Sie uns.',
  passwordStays:
    'Das Passwort konnte nicht von diesem Telefon entfernt werden. Möglicherweise werden Sie beim nächsten Mal automatisch angemeldet.',

  // Settings
  removeNamed: '{name} entfernen',
  removesWithPlans: 'Sie entfernen damit, samt allen Bewässerungsplänen: {names}',
  powerOffDevices: 'Bitte schalten Sie die Bewässerungsgeräte aus. Sonst bewässern sie weiter.',
  keepPlans: 'Um die Bewässerungspläne zu behalten, wählen Sie stattdessen die Übertragung auf ein anderes Gateway.',
  keepPlansLater:
    'Um die Bewässerungspläne zu behalten, fügen Sie diesem Konto zuerst ein anderes Gateway hinzu und wählen dann die Übertragung dorthin.',
  masterValveFirst:
    'Solange das Gateway offline ist, lässt sich diese Liste nicht ändern: Bitte übertragen oder entfernen Sie zuerst das Hauptventil.',
  contactsStay: 'E-Mails über Störungen bei {gateway} gehen nicht an {names}. Bitte prüfen Sie dort „{page}“.',
  contactRemains: '{name} erhält weiterhin E-Mails über Störungen bei {gateways}. Bitte prüfen Sie dort „{page}“.',
  sharesNothing: 'Mit {names} ist kein Gateway mehr geteilt. Bitte wählen Sie eines unter „{page}“.',
  showNamed: '{name} wieder anzeigen',

  // Instant watering
  noBatchDevice:
    'Zurzeit kann kein Gerät teilnehmen. Es muss verbunden sein und darf weder ausgeblendet noch ein Hauptventil sein.',
  leftOutOfBatch:
    'Beim Start auf dieser Seite nicht dabei: {names}. Ein Gerät muss verbunden sein und darf weder ausgeblendet noch ein Hauptventil sein.',
  lastStartGoesOn:
    'Die Bewässerung vom letzten Start ist noch nicht beendet: {names}. Soll sie vor dem neuen Start beendet werden?',
  sharedSettings: 'Diese Einstellungen gelten auch für Verknüpfungen mit derselben Nummer: {names}.',
  clockUnknown: 'Die Ortszeit dieses Gateways ist noch nicht bekannt. Bitte versuchen Sie es gleich noch einmal.',
  addRun: 'Bewässerung hinzufügen',
  removeRun: 'Letzte Bewässerung entfernen',

  // Order, radio
  moveUp: '{name} nach oben verschieben',
  moveDown: '{name} nach unten verschieben',
  noStopMeanwhile: 'Bis die Geräte den neuen Kanal gefunden haben, lässt sich die Bewässerung nicht stoppen: {names}',
  txPowerNew: 'Neue Sendeleistung',
  txPowerRange: 'Die Sendeleistung ist eine ganze Zahl von 13 (Minimum) bis 21 (Maximum).',
  txPowerNow: 'Die aktuelle Sendeleistung ist {txp}.',

  // Watering history
  lowTempSkip: 'Kältestopp',
  savedNotSent: 'Die Datei wurde gespeichert, aber es konnte kein E-Mail-Programm geöffnet werden.',

  // Flow monitoring
  flowAxis: 'Durchfluss',
  timeAxis: 'Zeit',
  startDelay: 'Startverzögerung',
  flowSegment: 'Segment',
  wateringCycle: 'Bewässerungsvorgang',
  volumesInNewUnit:
    'Bitte prüfen Sie die Wassermengen auf der Seite „{page}“: Die Zahlen sind gleich geblieben, die Einheit ist neu.',
  flowUnwatched: 'Neue Bewässerungen werden nicht überwacht, bis dieser Alarm verworfen ist.',
  dismissFirst: 'Bitte verwerfen Sie zuerst den Alarm dieses Geräts. Vorgang abgebrochen.',
  priceInNewUnit: 'Bitte prüfen Sie den Wasserpreis: Die Zahl ist gleich geblieben, die Einheit ist neu.',
  changesAccountOf: 'Das ändert das Konto von {name}.',

  // Weather
  rainHoursForAll: 'Die Stunden gelten für alle Geräte des Gateways.',
  sunny: 'Klar',
  partlyCloudy: 'Teils bewölkt',
  cloudy: 'Bewölkt',
  fog: 'Nebel oder Dunst',
  wind: 'Wind',
  storm: 'Sturm',
  thunderstorm: 'Gewitter',
  rain: 'Regen',
  snow: 'Schnee',
  sleet: 'Schneeregen',
  hail: 'Hagel',
  heat: 'Hitze',

  // Anti-freeze protection
  preview: 'Vorschau',
  longerFlushes: 'Längere Spülungen bei stärkerer Kälte',

  // Adjusted and copied plans
  shorter: 'Kürzer',
  longer: 'Länger',
  withoutAdjustment: 'Zurück zur Dauer ohne Anpassung',
  otherPlanActive: 'Inzwischen wurde ein anderer Bewässerungsplan aktiviert.',
  planGone: 'Dieser Bewässerungsplan wurde inzwischen gelöscht.',
  planChanged: 'Dieser Bewässerungsplan wurde inzwischen geändert.',
  adjustActivates: 'Um diesen Bewässerungsplan anzupassen, muss er aktiviert werden.',
  settingsCopied: 'Auch die Einstellungen für Regen, Temperatur und automatische Abschaltung werden kopiert.',

  // Direct access on the home network
  emailChaOk: 'Ihre E-Mail-Adresse wurde geändert.',
  wdi: 'Die Anzeige des Bewässerungsverlaufs wurde geändert.',
  gotoas: 'Der App-Store konnte nicht geöffnet werden. Bitte suchen Sie dort selbst nach dem Update.',
  gatewaySilent:
    'Das Gateway antwortet im Heimnetz nicht. Bitte prüfen Sie, ob es eingeschaltet ist und Ihr Telefon im selben Netz ist.',
  upgradeUnderWay: 'Ein Gateway wird gerade aktualisiert. Bitte warten Sie, bis das abgeschlossen ist.',
  mUpdated: '{plan}: aktiviert.',
  mUpdateda: '{plan}: geändert und aktiviert.',
  wateringEven: 'Der Plan für gerade Tage wurde aktiviert.',
  wateringOdd: 'Der Plan für ungerade Tage wurde aktiviert.',
  rhythmFrom: '{rhythm}, ab dem {date}.',
  thisMonthOnly:
    'Das Gateway hat nur den laufenden Monat erhalten. Die übrigen Monate werden nicht gespeichert: Bitte geben Sie sie jeweils zu Monatsbeginn neu ein.',
  wholeMinutesOnly:
    'Dieser Plan bewässert nach Menge oder auf die Sekunde genau. Im Heimnetz nimmt ein Gateway nur ganze Minuten an; der Plan lässt sich daher nur über die Cloud ändern und senden.',
  pauseWatering2: 'Zum Beenden aktivieren Sie die Sofortbewässerung mit ausgeschaltetem Schalter.',
  planIsOff:
    'Der Bewässerungsplan dieses Geräts ist jetzt aus. Um ihn wieder zu nutzen, aktivieren Sie ihn oder geben Sie ihn neu ein, solange das Gateway keine Verbindung zur Cloud hat.',
  planMayBeOff:
    'Falls dieses Gerät einen Bewässerungsplan hatte, ist er jetzt aus. Um ihn wieder zu nutzen, aktivieren Sie ihn oder geben Sie ihn neu ein, solange das Gateway keine Verbindung zur Cloud hat.',
  delTimerOk: 'Der Bewässerungsplan wurde von Ihrem Gateway entfernt.',
  doBack: 'Danach zum Bewässerungsplan zurückkehren (ein Start im Heimnetz löscht den Plan trotzdem vom Gateway)',
  pausePre: 'Möchten Sie wirklich alle Geräte pausieren?',
  pausePre2: 'Möchten Sie das Gerät wirklich pausieren?',
  pausedAll: 'Die Bewässerungspläne aller Geräte wurden pausiert.',
  pausedOne: 'Der Bewässerungsplan des Geräts wurde pausiert.',
  goOnWatering: 'Die Bewässerung läuft weiter, da sie sich von hier aus nicht pausieren lässt: {names}.',
  pausedOthers: 'Alle anderen wurden pausiert.',
  stayPaused: 'Die Pause dauert an, da sie sich von hier aus nicht beenden lässt: {names}.',
  resumedOthers: 'Alle anderen wurden fortgesetzt.',
  resumedAll: 'Die Bewässerungspläne aller Geräte wurden fortgesetzt.',
  resumedOne: 'Der Bewässerungsplan des Geräts wurde fortgesetzt.',
} satisfies WordTable;
