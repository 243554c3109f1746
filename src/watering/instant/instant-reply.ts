import { calibrationRun } from '@/alarms/flow/calibration';
import { followedPositions, unmarkIntervalPlans } from '@/app/garden/interval-plans';
import type { Sent } from '@/app/link/commands';
import { fetchTree, fetchTreeAfterRow } from '@/app/link/link';
import { tellGatewayRefusal } from '@/app/link/refusals';
import { errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { isPlanMode, suspendedMode } from '@/devices/list/work-mode';
import { endEcoPause } from '@/devices/live/eco-pause';
import { noteRunCalledOff } from '@/devices/live/guessed-runs';
import { forgetStop, heardStop, noteStop } from '@/devices/live/turned-off';
import { replacedRuns } from '@/devices/live/watering-reports';
import { doesNothing, leadsBack } from '@/devices/live/work-ahead';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord, InstantModeRecord, InstantRun, PreviousMode } from '@/protocol/records';
import { deviceOf, gatewayOf } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { Lan, words } from '@/services/texts';
import { partsOf } from '@/services/wall-time';
import { tellDelay } from './instant-notice';
import { doingBefore, type Doing } from './instant-order';

type Reply = ServerEvents['activateManualMode-res'];
type Request = Sent<'activateManualMode' | 'activateMultiInstant'>;

/** An instant watering was taken or refused, whichever phone asked for it. */
export function onActivateManualModeRes(reply: Reply, sent?: Request): void {
  if (reply.result !== 'Succeed') return tellGatewayRefusal(reply, sent);
  // After a late answer, the watering may be over already, and the device back in its plan.
  if (sent?.late) return fetchTree();
  const gateway = gatewayOf(reply.gMacaddr);
  const device = deviceOf(reply.gMacaddr, reply.tMacaddr);
  const instant = instantOf(reply, sent);
  // Another phone has started or stopped a watering, or the home network has paused a plan: only the device list tells.
  if (!instant) return fetchTreeAfterRow();
  const before = doingBefore(device, sent);
  const hadPausedPlan = !!device && isPlanMode(suspendedMode(device) ?? '');
  if (device) keepInstant(device, before, instant, reply.multiInst);
  if (!sent) return;
  if (!sent.isOneOfMany && instant.action) tellDelay(gateway, 'on');
  else if (!sent.isOneOfMany && before.waters) tellDelay(gateway, 'off');
  // The server leads back only to a plan in force, not to one that the home network has paused.
  const name = sent.isOneOfMany ? `${device?.name}: ` : '';
  if (instant.action && hadPausedPlan) okPopUp(Lan.note, name + words.planIsOff);
}

/** The server sends this event only if the waterings were refused. */
export function onActivateMultiInstantRes({ result, errMsg }: ServerEvents['activateMultiInstant-res']): void {
  errorPopUp(Lan.errorTitle, `${Lan.msgFail1}${[result, errMsg].filter(Boolean).join(', ')})`);
}

/** The order that was taken: the server's record if it is complete, otherwise what this phone has asked for. */
function instantOf({ manualMode, gMacaddr, tMacaddr }: Reply, sent?: Request): Partial<InstantModeRecord> | undefined {
  if (manualMode?.doBackSwitch !== undefined) return manualMode;
  if (!sent) return calibrationRun(tMacaddr);
  const time = gatewayTime(gatewayOf(gMacaddr));
  const start = time === undefined ? {} : partsOf(time);
  if ('multiInst' in sent.payload) {
    return { ...start, action: true, duration: sent.payload.duration, multi: true, wType: 'd', doBackSwitch: true };
  }
  return { ...start, duration: 0, multi: false, eco: false, ...sent.payload };
}

function keepInstant(
  device: EndDeviceRecord,
  before: Doing,
  told: Partial<InstantModeRecord>,
  runs?: InstantRun[],
): void {
  const { action = false, doBackSwitch, wType, duration = 0, Y, X, Z, H, M } = told;
  const didNothing = doesNothing(device);
  const isReturning = !!heardStop(device) && leadsBack(device);
  if (doBackSwitch !== undefined) change(device, { doBack: doBackSwitch, doBackSwitch });
  if (action) device.susFlag = false;
  // The server does the same. After a start that replaces an instant watering, the device goes back to the mode before
  // that one; after any other start, to its present mode. Soon after OFF it may be back in its plan, unreported.
  if (action && device.doBack && !before.isOn && !isReturning) device.prevMode = modeToReturnTo(device);
  device.currentMode = 'M';
  endEcoPause(device);
  if (!action) noteRunCalledOff(device);

  device.manualMode ??= [];
  const instant = (device.manualMode[0] ??= { action, duration });
  change(instant, { action, duration, Y, X, Z, H, M });
  if (wType !== 'v') {
    const { eco, ecoOn, ecoOff, ecoOnS, ecoOffS, multi } = told;
    change(instant, { eco, ecoOn, ecoOff, ecoOnS, ecoOffS });
    if (action) instant.multi = !!multi;
    if (runs) device.multiInst = runs;
  } else if (action) {
    change(instant, { volExp: told.volExp, fsDur: told.fsDur });
  }
  if (action && wType) instant.wType = wType;
  if (action) forgetStop(device);
  else noteStop(device, didNothing);

  if (action && before.waters) replacedRuns.add(device.macaddr);
  else replacedRuns.delete(device.macaddr);
  if (device.pausedMode !== 'I') unmarkIntervalPlans(device);
}

/** The mode to go back to. Interval plans are named by their positions, as they lose their marks now. */
const modeToReturnTo = (device: EndDeviceRecord): PreviousMode =>
  device.currentMode === 'I' ? (['I', ...followedPositions(device)].join(',') as PreviousMode) : device.currentMode;
