import type { WordTable } from './en';

export default {
  // Icon buttons
  back: 'Indietro',
  settings: 'Impostazioni',
  signOut: 'Log out',
  showPassword: 'Mostra password',
  torchOn: 'Accendi la torcia',
  torchOff: 'Spegni la torcia',
  close: 'Chiudi',
  loading: 'Caricamento',

  // Answers of the server
  otherValues: 'Il server contiene valori diversi da quelli inviati. Controllali.',

  // Interval plans
  wateringDaily: 'Irrigazione ogni giorno',
  wateringEveryDays: 'Irrigazione ogni {days} giorni',
  nextWateringToday: 'La prossima irrigazione avrà luogo oggi',
  nextWateringTomorrow: 'La prossima irrigazione avrà luogo domani',
  nextWateringInDays: 'La prossima irrigazione avrà luogo {days} giorni dopo',

  // Device list
  gatewayDetails: 'Dettagli del Gateway',
  more: 'Altro',
  showAllDevices: 'Mostra tutti i dispositivi',
  showOneDevice: 'Mostra un dispositivo alla volta',
  flowMeterOff: 'Flussometro non collegato',
  help: 'Aiuto',
  shop: 'Negozio',
  writeReview: 'Scrivi una recensione',
  contact: 'Contattaci',
  notifications: 'Notifiche',
  deviceGone: 'Questo dispositivo non appartiene più a nessuno dei tuoi Gateway.',

  // Details, notifications, pictures
  socialPage: '{companyName}@Facebook',
  news: 'Novità',
  reverseOrder: 'Inverti l’ordine',
  deleteNotifications: 'Elimina notifiche',
  gatewayGone: 'Questo Gateway non appartiene più all’account.',
  modeActive: 'Attivo',
  modePaused: 'In pausa',
  masterValve: 'Valvola principale',
  zoneValves: 'Valvole di zona',

  // Contractors, sign-out
  callingCode: 'Prefisso del paese',
  noClientPassword: 'Questa app non può creare account per i clienti: manca la password iniziale. Contattaci.',
  passwordStays:
    "Non è stato possibile rimuovere la password da questo telefono. La prossima volta l'accesso potrebbe avvenire automaticamente.",

  // Settings
  removeNamed: 'Rimuovi {name}',
  removesWithPlans: 'In questo modo rimuovi, con tutti i piani di irrigazione: {names}',
  powerOffDevices: 'Spegni gli irrigatori. Altrimenti continueranno a irrigare.',
  keepPlans: 'Per conservare i piani di irrigazione, scegli invece il trasferimento a un altro Gateway.',
  keepPlansLater:
    'Per conservare i piani di irrigazione, aggiungi prima un altro Gateway a questo account, poi scegli il trasferimento a quel Gateway.',
  masterValveFirst:
    'Finché il Gateway è offline, questo elenco non può essere modificato: trasferisci o rimuovi prima la valvola principale.',
  contactsStay: 'Le email sui guasti di {gateway} non vengono inviate a {names}. Controlla lì «{page}».',
  contactRemains: '{name} riceve ancora le email sui guasti di {gateways}. Controlla lì «{page}».',
  sharesNothing: 'Nessun Gateway è più condiviso con: {names}. Scegline uno in «{page}».',
  showNamed: 'Mostra di nuovo {name}',

  // Instant watering
  noBatchDevice:
    'Al momento nessun dispositivo può partecipare. Deve essere connesso, non nascosto e non essere una valvola principale.',
  leftOutOfBatch:
    'L’avvio da questa pagina esclude: {names}. Un dispositivo deve essere connesso, non nascosto e non essere una valvola principale.',
  lastStartGoesOn:
    'L’irrigazione dell’ultimo avvio non è ancora terminata: {names}. Vuoi fermarla prima del nuovo avvio?',
  sharedSettings: 'Queste impostazioni valgono anche per le scorciatoie con lo stesso numero: {names}.',
  clockUnknown: "L'ora locale di questo Gateway non è ancora nota. Riprova tra un momento.",
  addRun: "Aggiungi un'irrigazione",
  removeRun: "Rimuovi l'ultima irrigazione",

  // Order, radio
  moveUp: 'Sposta {name} in alto',
  moveDown: 'Sposta {name} in basso',
  noStopMeanwhile: 'Finché i dispositivi non trovano il nuovo canale, l’irrigazione non può essere fermata: {names}',
  txPowerNew: 'Nuovo valore di potenza Tx',
  txPowerRange: 'Il valore di potenza Tx è un numero intero tra 13 (minimo) e 21 (massimo).',
  txPowerNow: 'Il valore attuale di potenza Tx è {txp}.',

  // Watering history
  lowTempSkip: 'Salta se fa freddo',
  savedNotSent: 'Il file è stato salvato, ma non è stato possibile aprire alcuna app di posta.',

  // Flow monitoring
  flowAxis: 'Portata',
  timeAxis: 'Tempo',
  startDelay: 'Ritardo iniziale',
  flowSegment: 'Segmento',
  wateringCycle: 'Ciclo di irrigazione',
  volumesInNewUnit:
    'Controlla i volumi d’acqua nella pagina «{page}»: i numeri sono rimasti gli stessi, ma l’unità è cambiata.',
  flowUnwatched: 'Le nuove irrigazioni non vengono monitorate finché questo avviso non viene ignorato.',
  dismissFirst: 'Ignora prima l’avviso di questo dispositivo. Operazione annullata.',
  priceInNewUnit: 'Controlla la tariffa dell’acqua: il numero è rimasto lo stesso, ma l’unità è cambiata.',
  changesAccountOf: 'Questo modifica l’account di {name}.',

  // Weather
  rainHoursForAll: 'Le ore valgono per tutti i dispositivi del Gateway.',
  sunny: 'Sereno',
  partlyCloudy: 'Parzialmente nuvoloso',
  cloudy: 'Nuvoloso',
  fog: 'Nebbia o foschia',
  wind: 'Vento',
  storm: 'Tempesta',
  thunderstorm: 'Temporale',
  rain: 'Pioggia',
  snow: 'Neve',
  sleet: 'Nevischio',
  hail: 'Grandine',
  heat: 'Caldo',

  // Anti-freeze protection
  preview: 'Anteprima',
  longerFlushes: 'Scarichi più lunghi quando fa più freddo',

  // Adjusted and copied plans
  shorter: 'Più breve',
  longer: 'Più lungo',
  withoutAdjustment: 'Torna alle durate senza regolazione',
  otherPlanActive: 'Nel frattempo è stato attivato un altro piano di irrigazione.',
  planGone: 'Nel frattempo questo piano di irrigazione è stato eliminato.',
  planChanged: 'Nel frattempo questo piano di irrigazione è stato modificato.',
  adjustActivates: 'Per regolare questo piano di irrigazione, bisogna attivarlo.',
  settingsCopied: 'Vengono copiate anche le impostazioni di pioggia, temperatura e chiusura automatica.',

  // Direct access on the home network
  emailChaOk: 'Il tuo indirizzo email è stato modificato.',
  wdi: 'La visualizzazione della cronologia di irrigazione è stata modificata.',
  gotoas: 'Impossibile aprire lo store delle app. Cerca lì l’aggiornamento.',
  gatewaySilent:
    'Il Gateway non risponde sulla rete domestica. Verifica che sia acceso e che il telefono sia nella stessa rete.',
  upgradeUnderWay: 'È in corso l’aggiornamento di un Gateway. Attendi che sia terminato.',
  mUpdated: '{plan}: attivazione riuscita.',
  mUpdateda: '{plan}: modifica e attivazione riuscite.',
  wateringEven: 'Il piano dei giorni pari è stato attivato.',
  wateringOdd: 'Il piano dei giorni dispari è stato attivato.',
  rhythmFrom: '{rhythm} a partire dal {date}.',
  thisMonthOnly:
    'Il Gateway ha ricevuto solo il mese in corso. Gli altri mesi non vengono salvati: inseriscili di nuovo quando iniziano.',
  wholeMinutesOnly:
    'Questo piano irriga a volume o con precisione al secondo. Sulla rete domestica un Gateway accetta solo minuti interi, quindi il piano può essere modificato e inviato solo tramite il cloud.',
  pauseWatering2: 'Per fermarlo, attiva l’irrigazione istantanea con l’interruttore su OFF.',
  planIsOff:
    'Il piano di irrigazione di questo dispositivo ora è disattivato. Per usarlo ancora, attivalo oppure, finché il Gateway non è collegato al cloud, inseriscilo di nuovo.',
  planMayBeOff:
    'Se questo dispositivo aveva un piano di irrigazione, quel piano ora è disattivato. Per usarlo ancora, attivalo oppure, finché il Gateway non è collegato al cloud, inseriscilo di nuovo.',
  delTimerOk: 'Il piano di irrigazione è stato rimosso dal tuo Gateway.',
  doBack: 'Torna poi al piano di irrigazione (un avvio sulla rete domestica cancella comunque il piano dal Gateway)',
  pausePre: 'Vuoi davvero mettere in pausa tutti i dispositivi?',
  pausePre2: 'Vuoi davvero mettere in pausa il dispositivo?',
  pausedAll: 'I piani di irrigazione di tutti i dispositivi sono in pausa.',
  pausedOne: 'Il piano di irrigazione del dispositivo è in pausa.',
  goOnWatering: 'L’irrigazione continua, perché non può essere messa in pausa da qui: {names}.',
  pausedOthers: 'Tutti gli altri sono in pausa.',
  stayPaused: 'La pausa continua, perché non può essere terminata da qui: {names}.',
  resumedOthers: 'Tutti gli altri hanno ripreso.',
  resumedAll: 'I piani di irrigazione di tutti i dispositivi sono ripresi.',
  resumedOne: 'Il piano di irrigazione del dispositivo è ripreso.',
} satisfies WordTable;
