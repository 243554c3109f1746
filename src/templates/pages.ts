import type { Panel } from '@/app/screen/panels';
import type { PopUpPage } from '@/app/screen/pop-ups';
import type { Loader, Screen } from '@/app/screen/routes';

/** The component of a lazily loaded template. */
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
  all: page(() => import('./devices/list/DeviceList.vue')),
  option: page(() => import('./options/OptionsPanel.vue')),
  invite: page(() => import('./options/InvitePanel.vue')),
  editInvitee: page(() => import('./options/EditInvitee.vue')),
  pendravel: page(() => import('./devices/details/DeviceDetails.vue')),
  gateway: page(() => import('./devices/gateway/GatewayDetails.vue')),
  addPendravel: page(() => import('./devices/inventory/AddDevice.vue')),
  addGateway: page(() => import('./devices/inventory/AddGateway.vue')),
  notification: page(() => import('./devices/messages/NotificationList.vue')),
  addTimer: page(() => import('./plans/modes/SevenDayEditor.vue')),
  addCalendar: page(() => import('./plans/modes/CalendarEditor.vue')),
  addOddEven: page(() => import('./plans/modes/OddEvenEditor.vue')),
  addInterval: page(() => import('./plans/modes/IntervalEditor.vue')),
  addMonthTimer: page(() => import('./plans/modes/MonthEditor.vue')),
  adjustSevenDayDuration: page(() => import('./plans/adjust/AdjustDuration.vue')),
  adjustCalendarDuration: page(() => import('./plans/adjust/AdjustDuration.vue')),
  adjustOddEvenDuration: page(() => import('./plans/adjust/AdjustDuration.vue')),
  adjustIntervalDuration: page(() => import('./plans/adjust/AdjustDuration.vue')),
  adjustMonthDuration: page(() => import('./plans/adjust/AdjustDuration.vue')),
  overallPlan: page(() => import('./plans/overview/PlanOverview.vue')),
  rearrangeGw: page(() => import('./devices/inventory/OrderList.vue')),
  rearrangePn: page(() => import('./devices/inventory/OrderList.vue')),
  topology: page(() => import('./devices/gateway/TopologyPanel.vue')),
  channel: page(() => import('./devices/gateway/ChannelScan.vue')),
  chainWater: page(() => import('./watering/batch/BatchPage.vue')),
  allChainWater: page(() => import('./watering/batch/BatchPage.vue')),
  wateringHistory: page(() => import('./history/waterings/HistoryPanel.vue')),
  editPipeCheckThrd: page(() => import('./alarms/flow/FlowThreshold.vue')),
  advFlow: page(() => import('./alarms/flow/AdvancedFlow.vue')),
};

/** Everything that opens over the screen. */
export const popUpPages: Record<PopUpPage, Loader> = {
  notice: page(() => import('./app/NoticePopUp.vue')),
  'time-picker': page(() => import('./app/TimePicker.vue')),
  'show-info-location-modal': page(() => import('./app/LocationInfo.vue')),
  'list-nexora-modal': page(() => import('./devices/list/GatewayList.vue')),
  'list-all-watering-pn-modal': page(() => import('./devices/list/WateringNow.vue')),
  'show-instant-mode': page(() => import('./watering/instant/InstantDialog.vue')),
  'instant-watering-response': page(() => import('./watering/instant/InstantNotice.vue')),
  'show-more-icon': page(() => import('./devices/list/MoreMenu.vue')),
  'show-more-chain-watering': page(() => import('./watering/batch/BatchList.vue')),
  'language-selection-popup': page(() => import('./auth/LanguageChoice.vue')),
  'terms-of-service-modal': page(() => import('./auth/TermsOfService.vue')),
  'privacy-policy-modal': page(() => import('./auth/PrivacyPolicy.vue')),
  'sign-out': page(() => import('./auth/SignOut.vue')),
  'switch-user': page(() => import('./options/SwitchUser.vue')),
  'text-question': page(() => import('./app/TextQuestion.vue')),
  'change-password': page(() => import('./options/ChangePassword.vue')),
  'business-profile': page(() => import('./options/BusinessProfile.vue')),
  'select-gateway-popup': page(() => import('./options/SelectGateways.vue')),
  'help-popover': page(() => import('./devices/messages/HelpMenu.vue')),
  'contact-popover': page(() => import('./devices/messages/ContactMenu.vue')),
  'notification-type-popover': page(() => import('./devices/messages/NotificationKinds.vue')),
  'flow-rate-display-modal': page(() => import('./devices/gateway/FlowRateInfo.vue')),
  showAdImage: page(() => import('./devices/messages/InAppImage.vue')),
  'edit-gateway-location-modal': page(() => import('./devices/inventory/GatewayPlace.vue')),
  openChildLockModal: page(() => import('./devices/details/ButtonLockout.vue')),
  'set-nexora-localtime-modal': page(() => import('./devices/gateway/TimeZone.vue')),
  'choose-valve-modal': page(() => import('./devices/inventory/ChooseValve.vue')),
  'move-pendravel': page(() => import('./devices/inventory/MoveDevice.vue')),
  'edit-watering-slot': page(() => import('./plans/editor/EditSlot.vue')),
  'copy-time-slot': page(() => import('./plans/editor/CopySlots.vue')),
  'overlapped-time-slot': page(() => import('./plans/checks/OverlapNotice.vue')),
  'display-timer-modal': page(() => import('./plans/stored/PlanDetails.vue')),
  'date-picker': page(() => import('./app/DatePicker.vue')),
  'watering-history-range-popover': page(() => import('./history/waterings/HistoryRange.vue')),
  'watering-details-modal': page(() => import('./history/waterings/DayDetails.vue')),
  'show-history-btns': page(() => import('./history/waterings/HistoryMenu.vue')),
  'set-alarm-email-modal': page(() => import('./alarms/alerts/AlertEmails.vue')),
  'calibrate-flow-meter': page(() => import('./alarms/flow/CalibrateFlowMeter.vue')),
  'edit-zone-valve-modal': page(() => import('./alarms/valves/ZoneValves.vue')),
  'edit-safp-modal': page(() => import('./alarms/anti-freeze/AntiFreeze.vue')),
  'save-interval-slot-modal': page(() => import('./plans/editor/IntervalStart.vue')),
  'overlapped-interval-slots': page(() => import('./plans/checks/OverlappedPlans.vue')),
  'one-day-plan': page(() => import('./plans/overview/OneDayPlan.vue')),
  'pause-plan-modal': page(() => import('./plans/pause/PausePlans.vue')),
  'edit-pause-duration-modal': page(() => import('./plans/pause/PauseHours.vue')),
  'edit-rain-threshold-popup': page(() => import('./history/weather/RainThresholds.vue')),
  'edit-temp-threshold-popup': page(() => import('./history/weather/TemperatureRules.vue')),
  'local-list-nexora-modal': page(() => import('./local/LocalGatewayList.vue')),
};

/** Pop-ups that take the whole screen; all others stand in its middle. */
export const fullPages: ReadonlySet<PopUpPage> = new Set<PopUpPage>(['list-nexora-modal', 'local-list-nexora-modal']);

/** Pop-ups that can't be left without an answer. */
export const questionPages: ReadonlySet<PopUpPage> = new Set<PopUpPage>([
  'language-selection-popup',
  'save-interval-slot-modal',
]);

/** Pop-ups that only tell something: they stay within reach while the screen waits for an answer. */
export const noticePages: ReadonlySet<PopUpPage> = new Set<PopUpPage>(['notice', 'instant-watering-response']);
