import type { WordTable } from './en';

export default {
  // Icon buttons
  back: 'Atrás',
  settings: 'Ajustes',
  signOut: 'Cerrar sesión',
  showPassword: 'Mostrar contraseña',
  torchOn: 'Encender la linterna',
  torchOff: 'Apagar la linterna',
  close: 'Cerrar',
  loading: 'Cargando',

  // Answers of the server
  otherValues: 'El servidor tiene valores distintos de los enviados. Compruébelos.',

  // Interval plans
  wateringDaily: 'Riego todos los días',
  wateringEveryDays: 'Riego cada {days} días',
  nextWateringToday: 'El próximo riego tendrá lugar hoy',
  nextWateringTomorrow: 'El próximo riego tendrá lugar mañana',
  nextWateringInDays: 'El próximo riego tendrá lugar {days} días después',

  // Device list
  gatewayDetails: 'Detalles del Gateway',
  more: 'Más',
  showAllDevices: 'Mostrar todos los dispositivos',
  showOneDevice: 'Mostrar un dispositivo a la vez',
  flowMeterOff: 'Caudalímetro no conectado',
  help: 'Ayuda',
  shop: 'Tienda',
  writeReview: 'Escribir una reseña',
  contact: 'Contacto',
  notifications: 'Notificaciones',
  deviceGone: 'Este dispositivo ya no pertenece a ninguno de sus Gateways.',

  // Details, notifications, pictures
  socialPage: '{companyName}@Facebook',
  news: 'Novedades',
  reverseOrder: 'Invertir el orden',
  deleteNotifications: 'Eliminar notificaciones',
  gatewayGone: 'Este Gateway ya no pertenece a la cuenta.',
  modeActive: 'Activo',
  modePaused: 'En pausa',
  masterValve: 'Válvula principal',
  zoneValves: 'Válvulas de zona',

  // Contractors, sign-out
  callingCode: 'Prefijo del país',
  noClientPassword:
    'Esta aplicación no puede crear cuentas de clientes: le falta la contraseña inicial. Póngase en contacto con nosotros.',
  passwordStays:
    'No se ha podido eliminar la contraseña de este teléfono. Es posible que la próxima vez se inicie la sesión automáticamente.',

  // Settings
  removeNamed: 'Eliminar {name}',
  removesWithPlans: 'Esto elimina, con todos los planes de riego: {names}',
  powerOffDevices: 'Apague los dispositivos de riego. De lo contrario, seguirán regando.',
  keepPlans: 'Para conservar los planes de riego, elija en su lugar la transferencia a otro Gateway.',
  keepPlansLater:
    'Para conservar los planes de riego, añada primero otro Gateway a esta cuenta y elija después la transferencia a ese Gateway.',
  masterValveFirst:
    'Mientras el Gateway no tenga conexión, esa lista no se puede cambiar: transfiera o elimine primero la válvula principal.',
  contactsStay: 'Los correos sobre averías de {gateway} no se envían a {names}. Compruebe allí «{page}».',
  contactRemains: '{name} sigue recibiendo los correos sobre averías de {gateways}. Compruebe allí «{page}».',
  sharesNothing: 'Ya no se comparte ningún Gateway con: {names}. Elija uno en «{page}».',
  showNamed: 'Volver a mostrar {name}',

  // Instant watering
  noBatchDevice:
    'Ahora no puede participar ningún dispositivo. Debe estar conectado, no estar oculto y no ser una válvula principal.',
  leftOutOfBatch:
    'El inicio desde esta página deja fuera: {names}. Un dispositivo debe estar conectado, no estar oculto y no ser una válvula principal.',
  lastStartGoesOn: 'El riego del último inicio aún no ha terminado: {names}. ¿Desea detenerlo antes del nuevo inicio?',
  sharedSettings: 'Estos ajustes valen también para los accesos directos con el mismo número: {names}.',
  clockUnknown: 'Todavía no se conoce la hora local de este Gateway. Inténtelo de nuevo en un momento.',
  addRun: 'Añadir un riego',
  removeRun: 'Eliminar el último riego',

  // Order, radio
  moveUp: 'Mover {name} hacia arriba',
  moveDown: 'Mover {name} hacia abajo',
  noStopMeanwhile: 'Hasta que los dispositivos encuentren el nuevo canal, el riego no se puede detener: {names}',
  txPowerNew: 'Nuevo valor de potencia Tx',
  txPowerRange: 'El valor de potencia Tx es un número entero entre 13 (mínimo) y 21 (máximo).',
  txPowerNow: 'El valor actual de potencia Tx es {txp}.',

  // Watering history
  lowTempSkip: 'Omitir si hace frío',
  savedNotSent: 'El archivo se ha guardado, pero no se ha podido abrir ninguna aplicación de correo.',

  // Flow monitoring
  flowAxis: 'Caudal',
  timeAxis: 'Tiempo',
  startDelay: 'Retardo inicial',
  flowSegment: 'Segmento',
  wateringCycle: 'Ciclo de riego',
  volumesInNewUnit:
    'Compruebe los volúmenes de agua en la página «{page}»: los números son los mismos, pero la unidad ha cambiado.',
  flowUnwatched: 'Los nuevos riegos no se controlan hasta que se descarte esta alerta.',
  dismissFirst: 'Primero descarte la alerta de este dispositivo. Acción cancelada.',
  priceInNewUnit: 'Compruebe la tarifa del agua: el número es el mismo, pero la unidad ha cambiado.',
  changesAccountOf: 'Esto cambia la cuenta de {name}.',

  // Weather
  rainHoursForAll: 'Las horas se aplican a todos los dispositivos del Gateway.',
  sunny: 'Despejado',
  partlyCloudy: 'Parcialmente nublado',
  cloudy: 'Nublado',
  fog: 'Niebla o bruma',
  wind: 'Viento',
  storm: 'Temporal',
  thunderstorm: 'Tormenta',
  rain: 'Lluvia',
  snow: 'Nieve',
  sleet: 'Aguanieve',
  hail: 'Granizo',
  heat: 'Calor',

  // Anti-freeze protection
  preview: 'Vista previa',
  longerFlushes: 'Vaciados más largos cuanto más frío haga',

  // Adjusted and copied plans
  shorter: 'Más corto',
  longer: 'Más largo',
  withoutAdjustment: 'Volver a las duraciones sin ajuste',
  otherPlanActive: 'Mientras tanto se ha activado otro plan de riego.',
  planGone: 'Este plan de riego se ha eliminado entretanto.',
  planChanged: 'Este plan de riego se ha modificado entretanto.',
  adjustActivates: 'Para ajustar este plan de riego, hay que activarlo.',
  settingsCopied: 'También se copian los ajustes de lluvia, temperatura y cierre automático.',

  // Direct access on the home network
  emailChaOk: 'Se ha cambiado su dirección de correo electrónico.',
  wdi: 'Se ha cambiado la vista del historial de riego.',
  gotoas: 'No se ha podido abrir la tienda de aplicaciones. Busque allí la actualización.',
  gatewaySilent:
    'El Gateway no responde en la red doméstica. Compruebe que está encendido y que su teléfono está en la misma red.',
  upgradeUnderWay: 'Se está actualizando un Gateway. Espere a que termine.',
  mUpdated: '{plan}: activado.',
  mUpdateda: '{plan}: modificado y activado.',
  wateringEven: 'El plan de los días pares se ha activado.',
  wateringOdd: 'El plan de los días impares se ha activado.',
  rhythmFrom: '{rhythm} a partir del {date}.',
  thisMonthOnly:
    'El Gateway solo ha recibido el mes actual. Los demás meses no se guardan: vuelva a introducirlos cuando empiecen.',
  wholeMinutesOnly:
    'Este plan riega por volumen o con precisión de segundos. En la red doméstica, un Gateway solo admite minutos enteros, por lo que el plan solo se puede modificar y enviar a través de la nube.',
  pauseWatering2: 'Para detenerlo, active el riego instantáneo con su interruptor en OFF.',
  planIsOff:
    'El plan de riego de este dispositivo está ahora desactivado. Para volver a usarlo, actívelo o, mientras el Gateway no tenga conexión con la nube, introdúzcalo de nuevo.',
  planMayBeOff:
    'Si este dispositivo tenía un plan de riego, ese plan está ahora desactivado. Para volver a usarlo, actívelo o, mientras el Gateway no tenga conexión con la nube, introdúzcalo de nuevo.',
  delTimerOk: 'El plan de riego se ha eliminado de su Gateway.',
  doBack: 'Volver después al plan de riego (aun así, un inicio en la red doméstica borra el plan del Gateway)',
  pausePre: '¿Seguro que desea pausar todos los dispositivos?',
  pausePre2: '¿Seguro que desea pausar el dispositivo?',
  pausedAll: 'Se han pausado los planes de riego de todos los dispositivos.',
  pausedOne: 'Se ha pausado el plan de riego del dispositivo.',
  goOnWatering: 'El riego continúa, porque desde aquí no se puede pausar: {names}.',
  pausedOthers: 'Todos los demás se han pausado.',
  stayPaused: 'La pausa continúa, porque desde aquí no se puede terminar: {names}.',
  resumedOthers: 'Todos los demás se han reanudado.',
  resumedAll: 'Se han reanudado los planes de riego de todos los dispositivos.',
  resumedOne: 'Se ha reanudado el plan de riego del dispositivo.',
} satisfies WordTable;
