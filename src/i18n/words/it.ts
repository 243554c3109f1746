import type { WordTable } from './en';

export default {
  // Icon buttons
  back: 'Indietro',
  settings: 'Impostazioni',
  signOut: 'Log out',
  showPassword: 'Mostra password',
  hidePassword: 'Nascondi password',
  close: 'Chiudi',
  loading: 'Caricamento',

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

  notBuiltYet: 'Questa funzione non è ancora disponibile.',
} satisfies WordTable;
