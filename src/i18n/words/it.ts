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

  notBuiltYet: 'Questa funzione non è ancora disponibile.',
} satisfies WordTable;
