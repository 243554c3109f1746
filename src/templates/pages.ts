import type { PopUpPage } from '@/app/page-names';
import type { Panel } from '@/app/panels';
import type { Loader, Screen } from '@/app/routes';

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
export const panels: Partial<Record<Panel, Loader>> = {
  all: page(() => import('./devices/DeviceList.vue')),
  option: page(() => import('./options/OptionsPanel.vue')),
  invite: page(() => import('./options/InvitePanel.vue')),
  editInvitee: page(() => import('./options/EditInvitee.vue')),
  pendravel: page(() => import('./devices/DeviceDetails.vue')),
  gateway: page(() => import('./devices/GatewayDetails.vue')),
  addPendravel: page(() => import('./devices/AddDevice.vue')),
  addGateway: page(() => import('./devices/AddGateway.vue')),
  notification: page(() => import('./devices/NotificationList.vue')),
  addTimer: page(() => import('./plans/SevenDayEditor.vue')),
  addCalendar: page(() => import('./plans/CalendarEditor.vue')),
  addOddEven: page(() => import('./plans/OddEvenEditor.vue')),
  addInterval: page(() => import('./plans/IntervalEditor.vue')),
  addMonthTimer: page(() => import('./plans/MonthEditor.vue')),
  adjustSevenDayDuration: page(() => import('./plans/AdjustDuration.vue')),
  adjustCalendarDuration: page(() => import('./plans/AdjustDuration.vue')),
  adjustOddEvenDuration: page(() => import('./plans/AdjustDuration.vue')),
  adjustIntervalDuration: page(() => import('./plans/AdjustDuration.vue')),
  adjustMonthDuration: page(() => import('./plans/AdjustDuration.vue')),
  overallPlan: page(() => import('./plans/PlanOverview.vue')),
  rearrangeGw: page(() => import('./devices/OrderList.vue')),
  rearrangePn: page(() => import('./devices/OrderList.vue')),
  topology: page(() => import('./devices/TopologyPanel.vue')),
  channel: page(() => import('./devices/ChannelScan.vue')),
  chainWater: page(() => import('./watering/BatchPage.vue')),
  allChainWater: page(() => import('./watering/BatchPage.vue')),
  wateringHistory: page(() => import('./history/HistoryPanel.vue')),
  editPipeCheckThrd: page(() => import('./alarms/FlowThreshold.vue')),
  advFlow: page(() => import('./alarms/AdvancedFlow.vue')),
};

/** Everything that opens over the screen. */
export const popUpPages: Record<PopUpPage, Loader> = {
  notice: page(() => import('./app/NoticePopUp.vue')),
  'time-picker': page(() => import('./app/TimePicker.vue')),
  'show-info-location-modal': page(() => import('./app/LocationInfo.vue')),
  'list-nexora-modal': page(() => import('./devices/GatewayList.vue')),
  'list-all-watering-pn-modal': page(() => import('./devices/WateringNow.vue')),
  'show-instant-mode': page(() => import('./watering/InstantWatering.vue')),
  'instant-watering-response': page(() => import('./watering/InstantNotice.vue')),
  'show-more-icon': page(() => import('./devices/MoreMenu.vue')),
  'show-more-chain-watering': page(() => import('./watering/BatchList.vue')),
  'language-selection-popup': page(() => import('./auth/LanguageChoice.vue')),
  'terms-of-service-modal': page(() => import('./auth/TermsOfService.vue')),
  'privacy-policy-modal': page(() => import('./auth/PrivacyPolicy.vue')),
  'sign-out': page(() => import('./auth/SignOut.vue')),
  'switch-user': page(() => import('./options/SwitchUser.vue')),
  'text-question': page(() => import('./options/TextQuestion.vue')),
  'change-password': page(() => import('./options/ChangePassword.vue')),
  'business-profile': page(() => import('./options/BusinessProfile.vue')),
  'select-gateway-popup': page(() => import('./options/SelectGateways.vue')),
  'help-popover': page(() => import('./devices/HelpMenu.vue')),
  'contact-popover': page(() => import('./devices/ContactMenu.vue')),
  'notification-type-popover': page(() => import('./devices/NotificationKinds.vue')),
  'flow-rate-display-modal': page(() => import('./devices/FlowRateInfo.vue')),
  showAdImage: page(() => import('./devices/InAppImage.vue')),
  'edit-gateway-location-modal': page(() => import('./devices/GatewayPlace.vue')),
  openChildLockModal: page(() => import('./devices/ButtonLockout.vue')),
  'set-nexora-localtime-modal': page(() => import('./devices/TimeZone.vue')),
  'choose-valve-modal': page(() => import('./devices/ChooseValve.vue')),
  'move-pendravel': page(() => import('./devices/MoveDevice.vue')),
  'edit-watering-slot': page(() => import('./plans/EditSlot.vue')),
  'copy-time-slot': page(() => import('./plans/CopySlots.vue')),
  'overlapped-time-slot': page(() => import('./plans/OverlapNotice.vue')),
  'display-timer-modal': page(() => import('./plans/PlanDetails.vue')),
  'date-picker': page(() => import('./app/DatePicker.vue')),
  'watering-history-range-popover': page(() => import('./history/HistoryRange.vue')),
  'watering-details-modal': page(() => import('./history/DayDetails.vue')),
  'show-history-btns': page(() => import('./history/HistoryMenu.vue')),
  'set-alarm-email-modal': page(() => import('./alarms/AlertEmails.vue')),
  'calibrate-flow-meter': page(() => import('./alarms/CalibrateFlowMeter.vue')),
  'edit-zone-valve-modal': page(() => import('./alarms/ZoneValves.vue')),
  'edit-safp-modal': page(() => import('./alarms/AntiFreeze.vue')),
  'save-interval-slot-modal': page(() => import('./plans/IntervalStart.vue')),
  'overlapped-interval-slots': page(() => import('./plans/OverlappedPlans.vue')),
  'one-day-plan': page(() => import('./plans/OneDayPlan.vue')),
  'pause-plan-modal': page(() => import('./plans/PausePlans.vue')),
  'edit-pause-duration-modal': page(() => import('./plans/PauseHours.vue')),
  'edit-rain-threshold-popup': page(() => import('./history/RainThresholds.vue')),
  'edit-temp-threshold-popup': page(() => import('./history/TemperatureRules.vue')),
  'local-list-nexora-modal': page(() => import('./local/LocalGatewayList.vue')),
};

/** Those that take the whole screen; all others stand in its middle. */
export const fullPages: ReadonlySet<PopUpPage> = new Set<PopUpPage>(['list-nexora-modal', 'local-list-nexora-modal']);

/** Those that can't be left without an answer. */
export const questionPages: ReadonlySet<PopUpPage> = new Set<PopUpPage>([
  'language-selection-popup',
  'save-interval-slot-modal',
]);

/** Those that tell something: they stay within reach while the screen waits for an answer. */
export const noticePages: ReadonlySet<PopUpPage> = new Set<PopUpPage>(['notice', 'instant-watering-response']);
