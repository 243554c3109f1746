import { onSaveAlarmEmailRes } from '@/alarms/alerts/alert-emails';
import { onAccFnStatus, onActivateAccRes, onChangeSubAlarmRes } from '@/alarms/alerts/alert-switches';
import { onEditNWThrdRes } from '@/alarms/alerts/detection-windows';
import { onDischargeAlarmRes, onDischargePipeCheckAlarmRes } from '@/alarms/alerts/dismissal';
import { onChangePn5OfRes } from '@/alarms/alerts/first-enabling';
import { onAccAlarmStatus, onPnCondition } from '@/alarms/alerts/raised-alarms';
import { onEditSafpRes } from '@/alarms/anti-freeze/anti-freeze-settings';
import { onEditAdvFlowRes } from '@/alarms/flow/advanced-flow';
import { onCalibrateFlowMeterRes, onFmCalResult } from '@/alarms/flow/calibration';
import { onEditFmcRes } from '@/alarms/flow/flow-meter';
import { onUpdatePipeCheckStatusRes } from '@/alarms/flow/flow-options';
import { onEditPipeCheckThrdRes } from '@/alarms/flow/flow-threshold';
import { onActivateMVModeRes, onDeactMasterValveRes } from '@/alarms/valves/master-valve';
import { onEditBattRes, onEditLatchTypeRes, onInitRelayRes, onSetPulseWidthRes } from '@/alarms/valves/valve-settings';
import { onEditPnpRes } from '@/devices/details/device-parameters';
import { onEditExtRes } from '@/devices/details/extender-light';
import { onEditChildLockRes, onEditSafeDurRes } from '@/devices/details/manual-button';
import { onScanChannelRes, onSetChannelRes } from '@/devices/gateway/channel-scan';
import {
  onDownloadFwFromAppRes,
  onRebootGWRes,
  onUpdateFirmwareFailed,
  onUpdateFirmwareSucceed,
} from '@/devices/gateway/firmware-update';
import { onEditGwSettingRes, onEditTSleepRes, onEditWdRes, onEditWExpRes } from '@/devices/gateway/gateway-settings';
import {
  onEditNexoraLocationRes,
  onInputLocalTime2,
  onInputLocalTime3,
  onNexoraLocalTimeRes,
  onServerUTCOffset,
} from '@/devices/gateway/gateway-time';
import { onPendravelPERTestRes } from '@/devices/gateway/packet-test';
import { onEditTxPowerRes, onGetCdInfoRes, onRebootCDRes } from '@/devices/gateway/radio';
import { onEditRUnitRes } from '@/devices/gateway/rain-unit';
import { onFetchTopoRes, onZNetTopo } from '@/devices/gateway/topology';
import { onAddPendravelRes } from '@/devices/inventory/add-device';
import { onAddNexoraRes, onInputLocalTime } from '@/devices/inventory/add-gateway';
import { onEditPendravelLocationRes } from '@/devices/inventory/device-location';
import { onHideDeviceRes } from '@/devices/inventory/hiding';
import { onMovePendravelRes } from '@/devices/inventory/move-device';
import { onEditNexoraNameRes, onEditPendravelNameRes } from '@/devices/inventory/names';
import { onReOrderGwRes, onReOrderPnRes } from '@/devices/inventory/order';
import { onRemovePendravelRes } from '@/devices/inventory/remove-device';
import { onRemoveNexoraRes } from '@/devices/inventory/remove-gateway';
import { onGetAllDevicesRes } from '@/devices/list/device-tree';
import { onUpdateNexoraStatus } from '@/devices/live/gateway-status';
import {
  onBattery,
  onFlowMeterStatus,
  onPendravelOffline,
  onPendravelVer,
  onSignalRSSI,
} from '@/devices/live/status-reports';
import {
  onEcoWaitTimeStamp,
  onFlowMeterValue,
  onFlowRateAverage,
  onWateringOff,
  onWateringOn,
} from '@/devices/live/watering-reports';
import { onGetHealthCheckTokenRes } from '@/devices/messages/health-check';
import { onGetImageDetailsUrlRes, onGetImgFileListRes, onGetTestImgFileRes } from '@/devices/messages/in-app-images';
import { onDeleteNotificationsRes, onGetNotificationsRes } from '@/devices/messages/notifications';
import { onWateringHistoryChunkRes } from '@/history/waterings/fetch';
import { onGetFlowRateDataRes } from '@/history/waterings/flow-rates';
import { onRemoveWateringHistoryRes } from '@/history/waterings/removal';
import { onChangeWeaRes, onGetWateringWeatherDataRes, onGetWeatherDataRes } from '@/history/weather/forecast';
import { onEditPendravelWcRes, onEditRainfallTHRes, onEditRsSettingRes, onRainSkip } from '@/history/weather/rain-skip';
import { onEditTempTH2Res, onEditTempTHRes, onUpdateWpFlag } from '@/history/weather/temperature';
import { onChangeBussRes } from '@/options/business';
import { onAddInviteeRes, onChangeInviteeStatusRes, onUpdateInviteeGlistRes } from '@/options/invitees';
import { onUpdateOwnerNoteRes } from '@/options/inviter';
import { onChangeLanRes } from '@/options/language';
import { onSetPushEnabledRes, onSetPushSwitchRes } from '@/options/notification-switches';
import { onChangeEmailRes, onChangeOwnerNameRes, onChangeUsernameRes } from '@/options/own-names';
import { onChangeUserParaRes } from '@/options/user-parameters';
import { onChangeVolURes } from '@/options/volume-unit';
import { onEditCuRes, onEditWfRes } from '@/options/water-price';
import { onAdjustDurationRes } from '@/plans/adjust/adjust-save';
import {
  onActivateDelayModeRes,
  onActivateIntervalModeRes,
  onActivateMonthModeRes,
  onActivateOddEvenModeRes,
  onActivateTimerModeRes,
} from '@/plans/answers/activation';
import { onPlanStopped } from '@/plans/answers/deleted-plan';
import { onRemoveTimerRes } from '@/plans/answers/removed-timer';
import {
  onAddOrEditTimerRes,
  onSaveIntervalSlotRes,
  onSaveMonthTimerRes,
  onSaveOddEvenSlotRes,
  onSaveTimerCalendarRes,
} from '@/plans/answers/saved-plan';
import { onDeleteIntervalTimerRes } from '@/plans/answers/stopped-interval';
import { onPausePlanRes, onReqWorkModeSyncRes } from '@/plans/pause/pausing';
import { onResumeWorkMode } from '@/plans/pause/resuming';
import { onCopyPlanRes } from '@/plans/stored/copying';
import { onSaveAllChainModeRes, onSaveChainModeRes } from '@/watering/batch/batch-saved';
import { onActivateManualModeRes, onActivateMultiInstantRes } from '@/watering/instant/instant-reply';
import { onRmtManualOffRes } from '@/watering/instant/instant-switch';
import type { Switchboard } from './app/link/switchboard';
import { endRevokedSession, endSessionTakenOver } from './app/session-end';
import { onEditChainScAllRes, onEditChainScRes } from './watering/batch/batch-shortcuts';

/** Every message of the server and who takes it. */
export const serverEvents: Switchboard = {
  // Session and device list
  'getAllDevices-res': onGetAllDevicesRes,
  serverUTCOffset: onServerUTCOffset,
  invalidSocketToken: () => void endRevokedSession(),
  repeatSignin: endSessionTakenOver,
  updateNexoraStatus: onUpdateNexoraStatus,
  'deletePlayerId-res': () => {},

  // Live status
  battery: onBattery,
  signalRSSI: onSignalRSSI,
  pendravelOffline: onPendravelOffline,
  flowMeterStatus: onFlowMeterStatus,
  pendravelVer: onPendravelVer,
  wateringOn: onWateringOn,
  wateringOff: onWateringOff,
  flowMeterValue: onFlowMeterValue,
  flowRateAverage: onFlowRateAverage,
  ecoWaitTimeStamp: onEcoWaitTimeStamp,

  // Notifications and in-app images
  'getNotifications-res': onGetNotificationsRes,
  'deleteNotifications-res': onDeleteNotificationsRes,
  'getHealthCheckToken-res': onGetHealthCheckTokenRes,
  'getImgFileList-res': onGetImgFileListRes,
  'getImageDetailsUrl-res': onGetImageDetailsUrlRes,
  'getTestImgFile-res': onGetTestImgFileRes,

  // Instant and batch watering
  'activateManualMode-res': onActivateManualModeRes,
  'activateMultiInstant-res': onActivateMultiInstantRes,
  'rmtManualOff-res': onRmtManualOffRes,
  'saveChainMode-res': onSaveChainModeRes,
  'saveAllChainMode-res': onSaveAllChainModeRes,
  'editChainSc-res': onEditChainScRes,
  'editChainScAll-res': onEditChainScAllRes,

  // Plans
  'addOrEditTimer-res': onAddOrEditTimerRes,
  'removeTimer-res': onRemoveTimerRes,
  'deleteActivatedTimer-res': onPlanStopped('T'),
  'activateTimerMode-res': onActivateTimerModeRes,
  'saveTimerCalendar-res': onSaveTimerCalendarRes,
  'deleteCalendarTimer-res': onPlanStopped('D'),
  'activateDelayMode-res': onActivateDelayModeRes,
  'saveOddEvenSlot-res': onSaveOddEvenSlotRes,
  'deleteOddEvenTimer-res': onPlanStopped('O'),
  'activateOddEvenMode-res': onActivateOddEvenModeRes,
  'saveIntervalSlot-res': onSaveIntervalSlotRes,
  'deleteIntervalTimer-res': onDeleteIntervalTimerRes,
  'activateIntervalMode-res': onActivateIntervalModeRes,
  'saveMonthTimer-res': onSaveMonthTimerRes,
  'deleteMonthTimer-res': onPlanStopped('Y'),
  'activateMonthMode-res': onActivateMonthModeRes,
  'adjustSevenDayDuration-res': onAdjustDurationRes('T'),
  'adjustCalendarDuration-res': onAdjustDurationRes('D'),
  'adjustOddEvenDuration-res': onAdjustDurationRes('O'),
  'adjustIntervalDuration-res': onAdjustDurationRes('I'),
  'adjustMonthDuration-res': onAdjustDurationRes('Y'),
  'copyPlan-res': onCopyPlanRes,
  'pausePlan-res': onPausePlanRes,
  'reqWorkModeSync-res': onReqWorkModeSyncRes,
  resumeWorkMode: onResumeWorkMode,

  // Account, options and sharing
  'changeUsername-res': onChangeUsernameRes,
  'changeEmail-res': onChangeEmailRes,
  'changeOwnerName-res': onChangeOwnerNameRes,
  'changeBuss-res': onChangeBussRes,
  'changeUserPara-res': onChangeUserParaRes,
  'changeLan-res': onChangeLanRes,
  'setPushEnabled-res': onSetPushEnabledRes,
  'setPushSwitch-res': onSetPushSwitchRes,
  'editRUnit-res': onEditRUnitRes,
  'editTSleep-res': onEditTSleepRes,
  'editWd-res': onEditWdRes,
  'editWExp-res': onEditWExpRes,
  'addInvitee-res': onAddInviteeRes,
  'changeInviteeStatus-res': onChangeInviteeStatusRes,
  'updateInviteeGlist-res': onUpdateInviteeGlistRes,
  'updateOwnerNote-res': onUpdateOwnerNoteRes,

  // Gateways
  inputLocalTime: onInputLocalTime,
  inputLocalTime2: onInputLocalTime2,
  inputLocalTime3: onInputLocalTime3,
  'addNexora-res': onAddNexoraRes,
  'removeNexora-res': onRemoveNexoraRes,
  'nexoraLocalTime-res': onNexoraLocalTimeRes,
  'editNexoraName-res': onEditNexoraNameRes,
  'editNexoraLocation-res': onEditNexoraLocationRes,
  'downloadFwFromApp-res': onDownloadFwFromAppRes,
  updateFirmwareFailed: onUpdateFirmwareFailed,
  updateFirmwareSucceed: onUpdateFirmwareSucceed,
  'rebootGW-res': onRebootGWRes,
  'editTxPower-res': onEditTxPowerRes,
  'getCdInfo-res': onGetCdInfoRes,
  'rebootCD-res': onRebootCDRes,
  'scanChannel-res': onScanChannelRes,
  'setChannel-res': onSetChannelRes,
  'editGwSetting-res': onEditGwSettingRes,
  'reOrderGw-res': onReOrderGwRes,
  zNetTopo: onZNetTopo,
  'fetchTopo-res': onFetchTopoRes,

  // End devices
  'addPendravel-res': onAddPendravelRes,
  'removePendravel-res': onRemovePendravelRes,
  'movePendravel-res': onMovePendravelRes,
  'editPendravelName-res': onEditPendravelNameRes,
  'editPendravelLocation-res': onEditPendravelLocationRes,
  'reOrderPn-res': onReOrderPnRes,
  'hideDevice-res': onHideDeviceRes,
  'editExt-res': onEditExtRes,
  'editSafeDur-res': onEditSafeDurRes,
  'editChildLock-res': onEditChildLockRes,
  'editPnp-res': onEditPnpRes,
  'pendravelPERTest-res': onPendravelPERTestRes,
  'initRelay-res': onInitRelayRes,
  'setPulseWidth-res': onSetPulseWidthRes,
  'editBatt-res': onEditBattRes,
  'editLatchType-res': onEditLatchTypeRes,

  // Weather, rain, temperature and history
  'wateringHistory-res': () => {},
  'getWeatherData-res': onGetWeatherDataRes,
  'editPendravelWc-res': onEditPendravelWcRes,
  'editRainfallTH-res': onEditRainfallTHRes,
  'removeWateringHistory-res': onRemoveWateringHistoryRes,
  'getWateringWeatherData-res': onGetWateringWeatherDataRes,
  rainSkip: onRainSkip,
  'changeWea-res': onChangeWeaRes,
  'editTempTH-res': onEditTempTHRes,
  'editTempTH2-res': onEditTempTH2Res,
  updateWpFlag: onUpdateWpFlag,
  'editRsSetting-res': onEditRsSettingRes,
  lowTempSkip: onRainSkip,
  'getFlowRateData-res': onGetFlowRateDataRes,
  'wateringHistoryChunk-res': onWateringHistoryChunkRes,

  // Alarms, flow meters and valves
  'activateAcc-res': onActivateAccRes,
  'saveAlarmEmail-res': onSaveAlarmEmailRes,
  'changePn5Of-res': onChangePn5OfRes,
  accFnStatus: onAccFnStatus,
  accAlarmStatus: onAccAlarmStatus,
  pnCondition: onPnCondition,
  'dischargeAlarm-res': onDischargeAlarmRes,
  'changeSubAlarm-res': onChangeSubAlarmRes,
  'editWf-res': onEditWfRes,
  'changeVolU-res': onChangeVolURes,
  'updatePipeCheckStatus-res': onUpdatePipeCheckStatusRes,
  'editPipeCheckThrd-res': onEditPipeCheckThrdRes,
  'dischargePipeCheckAlarm-res': onDischargePipeCheckAlarmRes,
  'editCu-res': onEditCuRes,
  'editNWThrd-res': onEditNWThrdRes,
  'editFmc-res': onEditFmcRes,
  'activateMVMode-res': onActivateMVModeRes,
  'deactMasterValve-res': onDeactMasterValveRes,
  'calibrateFlowMeter-res': onCalibrateFlowMeterRes,
  fmCalResult: onFmCalResult,
  'editAdvFlow-res': onEditAdvFlowRes,
  'editSafp-res': onEditSafpRes,
};
