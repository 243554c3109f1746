import { findDevice } from '@/app/garden/find-device';
import type { Sent } from '@/app/link/commands';
import { changeByPosition } from '@/app/link/link';
import { tellRefusal } from '@/app/link/refusals';
import { errorPopUp } from '@/app/screen/pop-ups';
import { returnsByRecord } from '@/devices/live/work-ahead';
import { noteOpenChange } from '@/plans/stored/open-changes';
import { goOnWithChange } from '@/plans/stored/tell-gateway';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import { forgetPause, leaveWithoutPlan, noTemperatureRules } from './deleted-plan';

type Reply = ServerEvents['removeTimer-res'];

/**
 * A seven-day plan was deleted, by this phone or another one. If it was in force, the phone that deleted it also tells
 * the gateway to drop it.
 */
export function onRemoveTimerRes(reply: Reply, sent?: Sent<'removeTimer'>): void {
  const { result, removedTimerIndex: index } = reply;
  if (result !== 'Succeed') return void (sent && tellRefusal(reply));
  if (index === undefined) return void (sent && errorPopUp(Lan.errorTitle, Lan.noGW));
  const at = findDevice(reply.tMacaddr);
  if (!at) return;
  changeByPosition(sent, () => takeOut(at.device, index, reply));
  if (!sent) return;
  // Another phone may have paused the plan before this one knew.
  if (reply.delPausedFlag && !sent.late) noteOpenChange(sent, 'T');
  goOnWithChange(sent);
}

function takeOut(device: EndDeviceRecord, index: number, { prevModeFlag, delPausedFlag }: Reply): void {
  const { currentMode, pausedMode, prevMode, timerIndex } = device;
  device.timerMode.splice(index, 1);
  const suspended = device.susFlag && device.susMode;
  const keepsOne = [currentMode, pausedMode, suspended, returnsByRecord(device) && prevMode].includes('T');
  if (keepsOne && timerIndex > index) device.timerIndex--;
  const wasInForce = timerIndex === index;
  if (currentMode === 'T' && wasInForce) leaveWithoutPlan(device);
  if ([currentMode, suspended].includes('T') && wasInForce) device.susFlag = false;
  if (delPausedFlag || (pausedMode === 'T' && wasInForce)) forgetPause(device);
  if (prevModeFlag) change(device, { prevMode: 'N', ...noTemperatureRules });
}
