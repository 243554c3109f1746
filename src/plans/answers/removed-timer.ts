import { watch } from 'vue';
import { findDevice, type DeviceAt } from '@/app/garden/find-device';
import { addressOf, awaiting, keyOf } from '@/app/link/addressing';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { checkContractorStatus, refused } from '@/app/link/guards';
import { changeByPosition } from '@/app/link/link';
import { tellRefusal } from '@/app/link/refusals';
import { errorPopUp } from '@/app/screen/pop-ups';
import { lost, type LostRemoval } from '@/plans/stored/lost-removals';
import { findPlan } from '@/plans/stored/plan-ref';
import { willReturn } from '@/plans/stored/standing';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/authentication';
import { account } from '@/services/nexora';
import { session } from '@/services/session';
import { endPause, leaveWithoutPlan, tellNotStopped, unscaled } from './deleted-plan';

type Reply = ServerEvents['removeTimer-res'];

/** Deletions after which the gateway has been seen to: both a late answer and a device list may tell of one. */
const finished = new WeakSet<Sent>();

/** A seven-day plan was deleted, by this phone or another one. Whoever deletes one in force has the gateway drop it, too. */
export function onRemoveTimerRes(reply: Reply, sent?: Sent<'removeTimer'>): void {
  const { result, removedTimerIndex: index } = reply;
  if (result !== 'Succeed') return void (sent && tellRefusal(reply));
  if (index === undefined) return void (sent && errorPopUp(Lan.errorTitle, Lan.noGW));
  const at = findDevice(reply.tMacaddr);
  if (!at) return;
  changeByPosition(sent, () => takeOut(at.device, index, reply));
  if (!sent || finished.has(sent)) return;
  finished.add(sent);
  if (reply.flag || reply.delPausedFlag) stopOnGateway(at);
}

watch(account, () => lost.removals.splice(0).forEach(finishByList));

/** Without an answer, the device list tells whether the plan has gone. What the device does by now must go on. */
function finishByList({ sent, plan, count }: LostRemoval): void {
  const at = findDevice(plan.device);
  if (!at || finished.has(sent)) return;
  const { timerMode, currentMode, pausedMode } = at.device;
  // Of two plans that are alike, the one that is left passes for the other.
  if (findPlan(plan) && timerMode.length >= count) return;
  finished.add(sent);
  if (currentMode === 'N' && !pausedMode) stopOnGateway(at);
}

function takeOut(device: EndDeviceRecord, index: number, { prevModeFlag, delPausedFlag }: Reply): void {
  const { currentMode, pausedMode, prevMode, timerIndex } = device;
  device.timerMode.splice(index, 1);
  const suspended = device.susFlag && device.susMode;
  const keepsOne = [currentMode, pausedMode, suspended, willReturn(device) && prevMode].includes('T');
  if (keepsOne && timerIndex > index) device.timerIndex--;
  const wasInForce = timerIndex === index;
  if (currentMode === 'T' && wasInForce) leaveWithoutPlan(device);
  if ([currentMode, suspended].includes('T') && wasInForce) device.susFlag = false;
  if (delPausedFlag || (pausedMode === 'T' && wasInForce)) endPause(device);
  if (prevModeFlag) Object.assign(device, { prevMode: 'N' }, unscaled);
}

/** Has the gateway drop the seven-day plan that a device keeps to. */
export function stopOnGateway(at: DeviceAt): void {
  if (at.gateway.status === 'Not connected') return tellNotStopped({ result: 'gOffline', ...addressOf(at) }, 'T', true);
  if (refused(checkContractorStatus)) return;
  const order = { gId: keyOf(at).gId, ...addressOf(at), userId: session.get('ownerId') };
  sendSocketCmd('deleteActivatedTimer', order, awaiting(at, 1));
}
