/**
 * Words that the language tables have no key for: spoken names of icon buttons, and whole sentences that a page needs.
 * `{names}` in braces are values, put in with `fillIn`. A new key goes into the table of every language.
 */
const words = {
  // Icon buttons
  back: 'Back',
  settings: 'Settings',
  signOut: 'Sign out',
  showPassword: 'Show password',
  torchOn: 'Turn the light on',
  torchOff: 'Turn the light off',
  close: 'Close',
  loading: 'Loading',

  // Answers of the server
  otherValues: 'The server holds other values than were sent. Please check them.',

  // Interval plans
  wateringDaily: 'Watering every single day',
  wateringEveryDays: 'Watering every {days} days',
  nextWateringToday: 'Next watering will occur today',
  nextWateringTomorrow: 'Next watering will occur tomorrow',
  nextWateringInDays: 'Next watering will occur {days} days later',

  // Device list
  gatewayDetails: 'Gateway details',
  more: 'More',
  showAllDevices: 'Show all devices',
  showOneDevice: 'Show one device at a time',
  flowMeterOff: 'Flow meter not connected',
  help: 'Help',
  shop: 'Shop',
  writeReview: 'Write a review',
  contact: 'Contact us',
  notifications: 'Notifications',
  deviceGone: 'This device is no longer connected to any of your gateways.',

  // Details, notifications, pictures
  socialPage: '{companyName}@Facebook',
  news: 'News',
  reverseOrder: 'Reverse the order',
  deleteNotifications: 'Delete notifications',
  gatewayGone: 'This gateway no longer belongs to the account.',
  modeActive: 'Active',
  modePaused: 'Paused',
  masterValve: 'Master valve',
  zoneValves: 'Zone valves',

  // Contractors, sign-out
  callingCode: 'Country code',
  noClientPassword: 'This app cannot create client accounts: it has no initial password for them. Please contact us.',
  passwordStays: 'The password could not be removed from this phone. It may sign you in by itself next time.',

  // Settings
  removeNamed: 'Remove {name}',
  removesWithPlans: 'This removes, with all watering plans: {names}',
  powerOffDevices: 'Please power off the watering devices. Otherwise they go on watering.',
  keepPlans: 'To keep the watering plans, choose the transfer to another Gateway instead.',
  keepPlansLater:
    'To keep the watering plans, first add another Gateway to this account, and then choose the transfer to that one.',
  masterValveFirst:
    'While the Gateway is offline, that list cannot be changed: please transfer or remove the master valve first.',
  contactsStay: 'Emails about faults at {gateway} do not go to {names}. Please check “{page}” there.',
  contactRemains: '{name} still gets emails about faults at {gateways}. Please check “{page}” there.',
  sharesNothing: 'No Gateway is shared any more with: {names}. Please choose one under “{page}”.',
  showNamed: 'Show {name} again',

  // Instant watering
  noBatchDevice:
    'No device can water in a batch now. It must be connected, must not be hidden and must not be a master valve.',
  leftOutOfBatch:
    'Starting from this page leaves out: {names}. A device must be connected, must not be hidden and must not be a master valve.',
  lastStartGoesOn:
    'The watering from the last start is not finished yet: {names}. Do you want to stop it before the new start?',
  sharedSettings: 'These settings also apply to shortcuts with the same number: {names}.',
  clockUnknown: 'The local time of this gateway is not known yet. Please try again in a moment.',
  addRun: 'Add a watering',
  removeRun: 'Remove the last watering',

  // Order, radio
  moveUp: 'Move {name} up',
  moveDown: 'Move {name} down',
  noStopMeanwhile: 'Until the devices have found the new channel, watering cannot be stopped: {names}',
  txPowerNew: 'New Tx power value',
  txPowerRange: 'The Tx Power value is an integer between 13 (minimum Tx) and 21 (maximum Tx).',
  txPowerNow: 'The current Tx power value is {txp}.',

  // Watering history
  lowTempSkip: 'Low temperature skip',
  savedNotSent: 'The file has been saved, but no mail program could be opened.',

  // Flow monitoring
  flowAxis: 'Flow rate',
  timeAxis: 'Time',
  startDelay: 'Start delay',
  flowSegment: 'Segment',
  wateringCycle: 'Watering cycle',
  volumesInNewUnit:
    'Please check the water volumes on the page “{page}”: the numbers are the same as before, but the unit is new.',
  flowUnwatched: 'New waterings are not monitored until this alert is dismissed.',
  dismissFirst: 'Please dismiss the alert of this device first. Action aborted.',
  priceInNewUnit: 'Please check the water rate: the number is the same as before, but the unit is new.',
  changesAccountOf: 'This changes the account of {name}.',

  // Weather
  rainHoursForAll: 'The hours apply to all devices of the Gateway.',
  sunny: 'Clear',
  partlyCloudy: 'Partly cloudy',
  cloudy: 'Cloudy',
  fog: 'Fog or haze',
  wind: 'Wind',
  storm: 'Storm',
  thunderstorm: 'Thunderstorm',
  rain: 'Rain',
  snow: 'Snow',
  sleet: 'Sleet',
  hail: 'Hail',
  heat: 'Heat',

  // Anti-freeze protection
  preview: 'Preview',
  longerFlushes: 'Longer flushes in deeper cold',

  // Adjusted and copied plans
  shorter: 'Shorter',
  longer: 'Longer',
  withoutAdjustment: 'Back to the durations without adjustment',
  otherPlanActive: 'Another watering plan has been activated meanwhile.',
  planGone: 'This watering plan has been deleted meanwhile.',
  planChanged: 'This watering plan has been changed meanwhile.',
  adjustActivates: 'To adjust this plan, it has to be activated.',
  settingsCopied: 'The settings for rain, temperature and automatic shut-off are copied, too.',

  // Direct access on the home network
  emailChaOk: 'Your email address has been changed.',
  wdi: 'The display of the watering history has been changed.',
  gotoas: 'The app store could not be opened. Please look for the update there yourself.',
  gatewaySilent:
    'The Gateway does not answer on the home network. Please check that it is switched on and that your phone is in the same network.',
  upgradeUnderWay: 'A Gateway is being upgraded. Please wait until that has finished.',
  mUpdated: '{plan} has been activated.',
  mUpdateda: '{plan} has been changed and activated.',
  wateringEven: 'The plan for even days has been activated.',
  wateringOdd: 'The plan for odd days has been activated.',
  rhythmFrom: '{rhythm}, starting on {date}.',
  thisMonthOnly:
    'The Gateway has received only the present month. The other months are not saved: please enter them again when they begin.',
  wholeMinutesOnly:
    'This plan waters by volume or to the second. On the home network a Gateway takes whole minutes only, so the plan can be changed and sent only through the cloud.',
  pauseWatering2: 'To stop it, activate Instant Watering with its switch off.',
  planIsOff:
    'The watering plan of this device is off now. To use it again, activate it or, while the Gateway has no link to the cloud, enter it again.',
  planMayBeOff:
    'If this device had a watering plan, that plan is off now. To use it again, activate it or, while the Gateway has no link to the cloud, enter it again.',
  delTimerOk: 'The watering plan has been removed from your Gateway.',
  doBack:
    'Return to the watering plan afterwards (a start on the home network erases the plan from the Gateway all the same)',
  pausePre: 'Are you sure you want to pause all devices?',
  pausePre2: 'Are you sure you want to pause the device?',
  pausedAll: 'The watering plans of all devices have been paused.',
  pausedOne: 'The watering plan of the device has been paused.',
  goOnWatering: 'Watering goes on, as it cannot be paused from here: {names}.',
  pausedOthers: 'All others have been paused.',
  stayPaused: 'The pause goes on, as it cannot be ended from here: {names}.',
  resumedOthers: 'All others have been resumed.',
  resumedAll: 'The watering plans of all devices have been resumed.',
  resumedOne: 'The watering plan of the device has been resumed.',
};

export default words;

export type WordTable = Record<keyof typeof words, string>;
