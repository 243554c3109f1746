import { onEditAdvFlowRes } from '@/alarms/adv-flow';
import { onEditSafpRes } from '@/alarms/anti-freeze-settings';
import { onSaveAlarmEmailRes } from '@/alarms/alert-emails';
import { onAccFnStatus, onActivateAccRes, onChangeSubAlarmRes } from '@/alarms/alert-switches';
import { onCalibrateFlowMeterRes, onFmCalResult } from '@/alarms/calibration';
import { onEditNWThrdRes } from '@/alarms/detection-windows';
import { onDischargeAlarmRes, onDischargePipeCheckAlarmRes } from '@/alarms/dismissal';
import { onChangePn5OfRes } from '@/alarms/first-enabling';
import { onEditFmcRes } from '@/alarms/flow-meter';
import { onUpdatePipeCheckStatusRes } from '@/alarms/flow-options';
import { onEditPipeCheckThrdRes } from '@/alarms/flow-threshold';
import { onActivateMVModeRes, onDeactMasterValveRes } from '@/alarms/master-valve';
import { onAccAlarmStatus, onPnCondition } from '@/alarms/raised-alarms';
import { onEditBattRes, onEditLatchTypeRes, onInitRelayRes, onSetPulseWidthRes } from '@/alarms/valve-settings';
import { onAddPendravelRes } from '@/devices/add-device';
import { onAddNexoraRes, onInputLocalTime } from '@/devices/add-gateway';
import { onGetAllDevicesRes } from '@/devices/device-tree';
import { onUpdateNexoraStatus } from '@/devices/gateway-status';
import {
  onEditNexoraLocationRes,
  onInputLocalTime2,
  onInputLocalTime3,
  onNexoraLocalTimeRes,
  onServerUTCOffset,
} from '@/devices/gateway-time';
import { onScanChannelRes, onSetChannelRes } from '@/devices/channel-scan';
import { onEditPnpRes } from '@/devices/device-parameters';
import { onEditExtRes } from '@/devices/extender-light';
import {
  onDownloadFwFromAppRes,
  onRebootGWRes,
  onUpdateFirmwareFailed,
  onUpdateFirmwareSucceed,
} from '@/devices/firmware-update';
import { onHideDeviceRes } from '@/devices/hiding';
import { onEditChildLockRes, onEditSafeDurRes } from '@/devices/manual-button';
import { onMovePendravelRes } from '@/devices/move-device';
import { onEditNexoraNameRes, onEditPendravelNameRes } from '@/devices/names';
import { onReOrderGwRes, onReOrderPnRes } from '@/devices/order';
import { onPendravelPERTestRes } from '@/devices/packet-test';
import { onEditPendravelLocationRes } from '@/devices/places';
import { onEditTxPowerRes, onGetCdInfoRes, onRebootCDRes } from '@/devices/radio';
import { onFetchTopoRes, onZNetTopo } from '@/devices/topology';
import { onGetHealthCheckTokenRes } from '@/devices/health-check';
import { onGetImageDetailsUrlRes, onGetImgFileListRes, onGetTestImgFileRes } from '@/devices/in-app-images';
import { onDeleteNotificationsRes, onGetNotificationsRes } from '@/devices/notifications';
import { onRemovePendravelRes } from '@/devices/remove-device';
import { onRemoveNexoraRes } from '@/devices/remove-gateway';
import {
  onBattery,
  onFlowMeterStatus,
  onPendravelOffline,
  onPendravelVer,
  onSignalRSSI,
} from '@/devices/status-reports';
import {
  onEcoWaitTimeStamp,
  onFlowMeterValue,
  onFlowRateAverage,
  onWateringOff,
  onWateringOn,
} from '@/devices/watering-reports';
import { onWateringHistoryChunkRes } from '@/history/fetch';
import { onGetFlowRateDataRes } from '@/history/flow-rates';
import { onRemoveWateringHistoryRes } from '@/history/removal';
import { onChangeWeaRes, onGetWateringWeatherDataRes, onGetWeatherDataRes } from '@/history/forecast';
import { onEditPendravelWcRes, onEditRainfallTHRes, onEditRsSettingRes, onRainSkip } from '@/history/rain-skip';
import { onEditTempTH2Res, onEditTempTHRes, onUpdateWpFlag } from '@/history/temperature';
import { onEditGwSettingRes, onEditTSleepRes, onEditWdRes, onEditWExpRes } from '@/options/gateway-settings';
import { onChangeLanRes } from '@/options/language';
import { onSetPushEnabledRes, onSetPushSwitchRes } from '@/options/notification-switches';
import { onEditRUnitRes } from '@/options/rain-unit';
import { onChangeUserParaRes } from '@/options/user-parameters';
import { onChangeVolURes } from '@/options/volume-unit';
import { onEditCuRes, onEditWfRes } from '@/options/water-price';
import { onChangeBussRes } from '@/options/business';
import { onUpdateOwnerNoteRes } from '@/options/inviter';
import { onAddInviteeRes, onChangeInviteeStatusRes, onUpdateInviteeGlistRes } from '@/options/invitees';
import { onChangeEmailRes, onChangeOwnerNameRes, onChangeUsernameRes } from '@/options/own-names';
import {
  onActivateDelayModeRes,
  onActivateIntervalModeRes,
  onActivateMonthModeRes,
  onActivateOddEvenModeRes,
  onActivateTimerModeRes,
} from '@/plans/activation';
import { onAdjustDurationRes } from '@/plans/adjust-save';
import { onEditChainScAllRes, onEditChainScRes } from '@/watering/batch-plans';
import { onSaveAllChainModeRes, onSaveChainModeRes } from '@/watering/batch-saved';
import { onActivateManualModeRes, onActivateMultiInstantRes } from '@/watering/instant-reply';
import { onRmtManualOffRes } from '@/watering/instant-switch';
import { onCopyPlanRes } from '@/plans/copying';
import { onPlanStopped } from '@/plans/deleted-plan';
import { onPausePlanRes, onReqWorkModeSyncRes } from '@/plans/pausing';
import { onRemoveTimerRes } from '@/plans/removed-timer';
import { onResumeWorkMode } from '@/plans/resuming';
import {
  onAddOrEditTimerRes,
  onSaveIntervalSlotRes,
  onSaveMonthTimerRes,
  onSaveOddEvenSlotRes,
  onSaveTimerCalendarRes,
} from '@/plans/saved-plan';
import { onDeleteIntervalTimerRes } from '@/plans/stopped-interval';
import { endRevokedSession, endSessionTakenOver } from './session-end';
import type { Switchboard } from './switchboard';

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
