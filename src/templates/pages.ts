import type { Panel } from '@/app/screen/panels';
import type { PopUpPage } from '@/app/screen/pop-ups';
import type { Loader, Screen } from '@/app/screen/routes';

/** Makes the loader of a template, whose code is fetched only when the loader is called. */
export const page =
  (load: () => Promise<{ default: object }>): Loader =>
  async () =>
    (await load()).default;

/** Screens with an address. */
export const screens: Record<Screen, Loader> = {
  home: page(() => import('./auth/HomeScreen.vue')),
  authSignup: page(() => import('./auth/OwnerSignUp.vue')),
  forgot: page(() => import('./auth/ForgotPassword.vue')),
  forgotUsername: page(() => import('./auth/ForgotUsername.vue')),
  'contractor-signin': page(() => import('./auth/ContractorSignIn.vue')),
  'contractor-signup': page(() => import('./auth/ContractorSignUp.vue')),
  'list-inviters': page(() => import('./auth/OwnerList.vue')),
  'contractor-add-client': page(() => import('./auth/NewClient.vue')),
  'contractor-add-existing-client': page(() => import('./auth/ExistingClient.vue')),
  main: page(() => import('./main/MainScreen.vue')),
};

/** Panels of the main screen. */
export const panels: Record<Panel, Loader> = {
  deviceList: page(() => import('./devices/list/DeviceList.vue')),
  option: page(() => import('./options/OptionsPanel.vue')),
  invite: page(() => import('./options/InvitePanel.vue')),
  editInvitee: page(() => import('./options/EditInvitee.vue')),
  device: page(() => import('./devices/details/DeviceDetails.vue')),
  gateway: page(() => import('./devices/gateway/GatewayDetails.vue')),
  addDevice: page(() => import('./devices/inventory/AddDevice.vue')),
  addGateway: page(() => import('./devices/inventory/AddGateway.vue')),
  notification: page(() => import('./devices/messages/NotificationList.vue')),
  sevenDayEditor: page(() => import('./plans/modes/SevenDayEditor.vue')),
  calendarEditor: page(() => import('./plans/modes/CalendarEditor.vue')),
  oddEvenEditor: page(() => import('./plans/modes/OddEvenEditor.vue')),
  intervalEditor: page(() => import('./plans/modes/IntervalEditor.vue')),
  monthEditor: page(() => import('./plans/modes/MonthEditor.vue')),
  adjustSevenDayDuration: page(() => import('./plans/adjust/AdjustDuration.vue')),
  adjustCalendarDuration: page(() => import('./plans/adjust/AdjustDuration.vue')),
  adjustOddEvenDuration: page(() => import('./plans/adjust/AdjustDuration.vue')),
  adjustIntervalDuration: page(() => import('./plans/adjust/AdjustDuration.vue')),
  adjustMonthDuration: page(() => import('./plans/adjust/AdjustDuration.vue')),
  overview: page(() => import('./plans/overview/PlanOverview.vue')),
  gatewayOrder: page(() => import('./devices/inventory/OrderList.vue')),
  deviceOrder: page(() => import('./devices/inventory/OrderList.vue')),
  topology: page(() => import('./devices/gateway/TopologyPanel.vue')),
  channel: page(() => import('./devices/gateway/ChannelScan.vue')),
  batch: page(() => import('./watering/batch/BatchPage.vue')),
  batchOfAll: page(() => import('./watering/batch/BatchPage.vue')),
  wateringHistory: page(() => import('./history/waterings/HistoryPanel.vue')),
  flowThreshold: page(() => import('./alarms/flow/FlowThreshold.vue')),
  advancedFlow: page(() => import('./alarms/flow/AdvancedFlow.vue')),
};

/** Everything that opens over the screen. */
export const popUpPages: Record<PopUpPage, Loader> = {
  notice: page(() => import('./app/NoticePopUp.vue')),
  'time-picker': page(() => import('./app/TimePicker.vue')),
  'location-info': page(() => import('./app/LocationInfo.vue')),
  'gateway-list': page(() => import('./devices/list/GatewayList.vue')),
  'watering-now': page(() => import('./devices/list/WateringNow.vue')),
  'instant-dialog': page(() => import('./watering/instant/InstantDialog.vue')),
  'instant-notice': page(() => import('./watering/instant/InstantNotice.vue')),
  'more-menu': page(() => import('./devices/list/MoreMenu.vue')),
  'batch-list': page(() => import('./watering/batch/BatchList.vue')),
  'language-choice': page(() => import('./auth/LanguageChoice.vue')),
  'terms-of-service': page(() => import('./auth/TermsOfService.vue')),
  'privacy-policy': page(() => import('./auth/PrivacyPolicy.vue')),
  'sign-out': page(() => import('./auth/SignOut.vue')),
  'switch-user': page(() => import('./options/SwitchUser.vue')),
  'text-question': page(() => import('./app/TextQuestion.vue')),
  'change-password': page(() => import('./options/ChangePassword.vue')),
  'business-profile': page(() => import('./options/BusinessProfile.vue')),
  'select-gateways': page(() => import('./options/SelectGateways.vue')),
  'help-menu': page(() => import('./devices/messages/HelpMenu.vue')),
  'contact-menu': page(() => import('./devices/messages/ContactMenu.vue')),
  'notification-kinds': page(() => import('./devices/messages/NotificationKinds.vue')),
  'flow-rate-info': page(() => import('./devices/gateway/FlowRateInfo.vue')),
  'in-app-image': page(() => import('./devices/messages/InAppImage.vue')),
  'gateway-place': page(() => import('./devices/inventory/GatewayPlace.vue')),
  'button-lockout': page(() => import('./devices/details/ButtonLockout.vue')),
  'time-zone': page(() => import('./devices/gateway/TimeZone.vue')),
  'choose-valve': page(() => import('./devices/inventory/ChooseValve.vue')),
  'move-device': page(() => import('./devices/inventory/MoveDevice.vue')),
  'edit-slot': page(() => import('./plans/editor/EditSlot.vue')),
  'copy-slots': page(() => import('./plans/editor/CopySlots.vue')),
  'overlap-notice': page(() => import('./plans/checks/OverlapNotice.vue')),
  'plan-details': page(() => import('./plans/stored/PlanDetails.vue')),
  'date-picker': page(() => import('./app/DatePicker.vue')),
  'history-range': page(() => import('./history/waterings/HistoryRange.vue')),
  'day-details': page(() => import('./history/waterings/DayDetails.vue')),
  'history-menu': page(() => import('./history/waterings/HistoryMenu.vue')),
  'alert-emails': page(() => import('./alarms/alerts/AlertEmails.vue')),
  'calibrate-flow-meter': page(() => import('./alarms/flow/CalibrateFlowMeter.vue')),
  'zone-valves': page(() => import('./alarms/valves/ZoneValves.vue')),
  'anti-freeze': page(() => import('./alarms/anti-freeze/AntiFreeze.vue')),
  'interval-start': page(() => import('./plans/editor/IntervalStart.vue')),
  'overlapped-plans': page(() => import('./plans/checks/OverlappedPlans.vue')),
  'one-day-plan': page(() => import('./plans/overview/OneDayPlan.vue')),
  'pause-plans': page(() => import('./plans/pause/PausePlans.vue')),
  'pause-hours': page(() => import('./plans/pause/PauseHours.vue')),
  'rain-thresholds': page(() => import('./history/weather/RainThresholds.vue')),
  'temperature-rules': page(() => import('./history/weather/TemperatureRules.vue')),
  'local-gateway-list': page(() => import('./local/LocalGatewayList.vue')),
};

/** Pop-ups that take the whole screen; all others stand in its middle. */
export const fullPages: ReadonlySet<PopUpPage> = new Set<PopUpPage>(['gateway-list', 'local-gateway-list']);

/** Pop-ups that can't be left without an answer. */
export const questionPages: ReadonlySet<PopUpPage> = new Set<PopUpPage>(['language-choice', 'interval-start']);

/** Pop-ups that may open while the screen waits for an answer: they lie above the loading overlay, within reach. */
export const noticePages: ReadonlySet<PopUpPage> = new Set<PopUpPage>(['notice', 'instant-notice']);
