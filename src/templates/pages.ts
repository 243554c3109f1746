import type { Panel } from '@/app/screen/panels';
import type { PopUpPage } from '@/app/screen/pop-ups';
import type { Loader, Screen } from '@/app/screen/routes';

/** Makes the loader of a template, whose code is fetched only when the loader is called. */
export const loaderOf =
  (load: () => Promise<{ default: object }>): Loader =>
  async () =>
    (await load()).default;

/** Screens with an address. */
export const screens: Record<Screen, Loader> = {
  home: loaderOf(() => import('./auth/HomeScreen.vue')),
  authSignup: loaderOf(() => import('./auth/OwnerSignUp.vue')),
  forgot: loaderOf(() => import('./auth/ForgotPassword.vue')),
  forgotUsername: loaderOf(() => import('./auth/ForgotUsername.vue')),
  'contractor-signin': loaderOf(() => import('./auth/ContractorSignIn.vue')),
  'contractor-signup': loaderOf(() => import('./auth/ContractorSignUp.vue')),
  'list-inviters': loaderOf(() => import('./auth/OwnerList.vue')),
  'contractor-add-client': loaderOf(() => import('./auth/NewClient.vue')),
  'contractor-add-existing-client': loaderOf(() => import('./auth/ExistingClient.vue')),
  main: loaderOf(() => import('./main/MainScreen.vue')),
};

/** Panels of the main screen. */
export const panels: Record<Panel, Loader> = {
  deviceList: loaderOf(() => import('./devices/list/DeviceList.vue')),
  option: loaderOf(() => import('./options/OptionsPanel.vue')),
  invite: loaderOf(() => import('./options/InvitePanel.vue')),
  editInvitee: loaderOf(() => import('./options/EditInvitee.vue')),
  device: loaderOf(() => import('./devices/details/DeviceDetails.vue')),
  gateway: loaderOf(() => import('./devices/gateway/GatewayDetails.vue')),
  addDevice: loaderOf(() => import('./devices/inventory/AddDevice.vue')),
  addGateway: loaderOf(() => import('./devices/inventory/AddGateway.vue')),
  notification: loaderOf(() => import('./devices/messages/NotificationList.vue')),
  sevenDayEditor: loaderOf(() => import('./plans/modes/SevenDayEditor.vue')),
  calendarEditor: loaderOf(() => import('./plans/modes/CalendarEditor.vue')),
  oddEvenEditor: loaderOf(() => import('./plans/modes/OddEvenEditor.vue')),
  intervalEditor: loaderOf(() => import('./plans/modes/IntervalEditor.vue')),
  monthEditor: loaderOf(() => import('./plans/modes/MonthEditor.vue')),
  adjustSevenDayDuration: loaderOf(() => import('./plans/adjust/AdjustDuration.vue')),
  adjustCalendarDuration: loaderOf(() => import('./plans/adjust/AdjustDuration.vue')),
  adjustOddEvenDuration: loaderOf(() => import('./plans/adjust/AdjustDuration.vue')),
  adjustIntervalDuration: loaderOf(() => import('./plans/adjust/AdjustDuration.vue')),
  adjustMonthDuration: loaderOf(() => import('./plans/adjust/AdjustDuration.vue')),
  overview: loaderOf(() => import('./plans/overview/PlanOverview.vue')),
  gatewayOrder: loaderOf(() => import('./devices/inventory/OrderList.vue')),
  deviceOrder: loaderOf(() => import('./devices/inventory/OrderList.vue')),
  topology: loaderOf(() => import('./devices/gateway/TopologyPanel.vue')),
  channel: loaderOf(() => import('./devices/gateway/ChannelScan.vue')),
  batch: loaderOf(() => import('./watering/batch/BatchPage.vue')),
  batchOfAll: loaderOf(() => import('./watering/batch/BatchPage.vue')),
  wateringHistory: loaderOf(() => import('./history/waterings/HistoryPanel.vue')),
  flowThreshold: loaderOf(() => import('./alarms/flow/FlowThreshold.vue')),
  advancedFlow: loaderOf(() => import('./alarms/flow/AdvancedFlow.vue')),
};

/** Everything that opens over the screen. */
export const popUpPages: Record<PopUpPage, Loader> = {
  notice: loaderOf(() => import('./app/NoticePopUp.vue')),
  'time-picker': loaderOf(() => import('./app/TimePicker.vue')),
  'location-info': loaderOf(() => import('./app/LocationInfo.vue')),
  'gateway-list': loaderOf(() => import('./devices/list/GatewayList.vue')),
  'watering-now': loaderOf(() => import('./devices/list/WateringNow.vue')),
  'instant-dialog': loaderOf(() => import('./watering/instant/InstantDialog.vue')),
  'instant-notice': loaderOf(() => import('./watering/instant/InstantNotice.vue')),
  'more-menu': loaderOf(() => import('./devices/list/MoreMenu.vue')),
  'batch-list': loaderOf(() => import('./watering/batch/BatchList.vue')),
  'language-choice': loaderOf(() => import('./auth/LanguageChoice.vue')),
  'terms-of-service': loaderOf(() => import('./auth/TermsOfService.vue')),
  'privacy-policy': loaderOf(() => import('./auth/PrivacyPolicy.vue')),
  'sign-out': loaderOf(() => import('./auth/SignOut.vue')),
  'switch-user': loaderOf(() => import('./options/SwitchUser.vue')),
  'text-question': loaderOf(() => import('./app/TextQuestion.vue')),
  'change-password': loaderOf(() => import('./options/ChangePassword.vue')),
  'business-profile': loaderOf(() => import('./options/BusinessProfile.vue')),
  'select-gateways': loaderOf(() => import('./options/SelectGateways.vue')),
  'help-menu': loaderOf(() => import('./devices/messages/HelpMenu.vue')),
  'contact-menu': loaderOf(() => import('./devices/messages/ContactMenu.vue')),
  'notification-kinds': loaderOf(() => import('./devices/messages/NotificationKinds.vue')),
  'flow-rate-info': loaderOf(() => import('./devices/gateway/FlowRateInfo.vue')),
  'in-app-image': loaderOf(() => import('./devices/messages/InAppImage.vue')),
  'gateway-place': loaderOf(() => import('./devices/inventory/GatewayPlace.vue')),
  'button-lockout': loaderOf(() => import('./devices/details/ButtonLockout.vue')),
  'time-zone': loaderOf(() => import('./devices/gateway/TimeZone.vue')),
  'choose-valve': loaderOf(() => import('./devices/inventory/ChooseValve.vue')),
  'move-device': loaderOf(() => import('./devices/inventory/MoveDevice.vue')),
  'edit-slot': loaderOf(() => import('./plans/editor/EditSlot.vue')),
  'copy-slots': loaderOf(() => import('./plans/editor/CopySlots.vue')),
  'overlap-notice': loaderOf(() => import('./plans/checks/OverlapNotice.vue')),
  'plan-details': loaderOf(() => import('./plans/stored/PlanDetails.vue')),
  'date-picker': loaderOf(() => import('./app/DatePicker.vue')),
  'history-range': loaderOf(() => import('./history/waterings/HistoryRange.vue')),
  'day-details': loaderOf(() => import('./history/waterings/DayDetails.vue')),
  'history-menu': loaderOf(() => import('./history/waterings/HistoryMenu.vue')),
  'alert-emails': loaderOf(() => import('./alarms/alerts/AlertEmails.vue')),
  'calibrate-flow-meter': loaderOf(() => import('./alarms/flow/CalibrateFlowMeter.vue')),
  'zone-valves': loaderOf(() => import('./alarms/valves/ZoneValves.vue')),
  'anti-freeze': loaderOf(() => import('./alarms/anti-freeze/AntiFreeze.vue')),
  'interval-start': loaderOf(() => import('./plans/editor/IntervalStart.vue')),
  'overlapped-plans': loaderOf(() => import('./plans/checks/OverlappedPlans.vue')),
  'one-day-plan': loaderOf(() => import('./plans/overview/OneDayPlan.vue')),
  'pause-plans': loaderOf(() => import('./plans/pause/PausePlans.vue')),
  'pause-hours': loaderOf(() => import('./plans/pause/PauseHours.vue')),
  'rain-thresholds': loaderOf(() => import('./history/weather/RainThresholds.vue')),
  'temperature-rules': loaderOf(() => import('./history/weather/TemperatureRules.vue')),
  'local-gateway-list': loaderOf(() => import('./local/LocalGatewayList.vue')),
};

/** Pop-ups that take the whole screen; all others stand in its middle. */
export const fullPages: ReadonlySet<PopUpPage> = new Set<PopUpPage>(['gateway-list', 'local-gateway-list']);

/** Pop-ups that can't be left without an answer. */
export const questionPages: ReadonlySet<PopUpPage> = new Set<PopUpPage>(['language-choice', 'interval-start']);

/** Pop-ups that may open while the screen waits for an answer: they lie above the loading overlay, within reach. */
export const noticePages: ReadonlySet<PopUpPage> = new Set<PopUpPage>(['notice', 'instant-notice']);
