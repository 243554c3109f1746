import { planModes } from '../../src/protocol/device-types.ts';
import { ENDLESS_PAUSE } from '../../src/protocol/plans.ts';
import type { EndDeviceRecord } from '../../src/protocol/records.ts';
import { deviceAt, findGateway, needOnline, type DeviceAt } from '../find.ts';
import { unsharedPlans } from '../home-network/unshared-plans.ts';
import { push, toAll } from '../server/phones.ts';
import { endWatering } from '../simulation/watering.ts';
import { need, type Answers } from './answer.ts';
import { reachableDevice } from './instant.ts';

const HOUR = 3_600_000;

/** Pausing plans. */
export const pauses = {
  pausePlan({ gId, tId, allPn, st, pauseDur, selfPauseDur, pdType, mqId }, who) {
    const gateway = findGateway(who, { gId });
    needOnline(gateway);
    const devices = allPn ? st.map((place) => deviceAt(gateway, place)) : [reachableDevice(who, { gId, tId }).device];
    need(devices.length > 0 && devices.every(({ currentMode }) => planModes.includes(currentMode)));
    need(pauseDur === ENDLESS_PAUSE || (pauseDur >= 0.1 && pauseDur <= 240));
    const [{ macaddr: tMacaddr, currentMode: pMode }] = devices;
    const pause = { pauseDur, selfPauseDur, pdType, mqId };
    for (const device of devices) begin(pause, { world: who.world, owner: who.owner, gateway, device });
    toAll(who, 'reqWorkModeSync-res', {
      result: 'Succeed',
      gMacaddr: gateway.macaddr,
      allPn,
      ...(allPn ? { st: st.join() } : { tIndex: gateway.pendravel!.indexOf(devices[0]), tMacaddr, pMode }),
      pDur: Math.round(pauseDur * 10),
      spDur: Math.round(selfPauseDur * 10),
      pdt: pdType,
      mqId,
    });
    if (pauseDur === ENDLESS_PAUSE) return;
    who.world.clock.after(pauseDur * HOUR, () => {
      const ended = end(pause, devices);
      // A device may have gone to another gateway meanwhile.
      const holding = who.owner.nexora.filter(({ pendravel = [] }) => pendravel.some((one) => ended.includes(one)));
      for (const { macaddr: gId } of holding) {
        push(who.owner, 'resumeWorkMode', { gId, ...(!allPn && { tId: tMacaddr }), mqId });
      }
    });
  },
} satisfies Answers;

type Pause = Pick<EndDeviceRecord, 'pauseDur' | 'selfPauseDur' | 'pdType' | 'mqId'>;

/** The last pause of each device. Its ID is not enough to recognise it, as phones may give the same one twice. */
const lastPauses = new WeakMap<EndDeviceRecord, Pause>();

/** Begins a pause, which also ends the present watering. */
function begin(pause: Pause, at: DeviceAt): void {
  const { device } = at;
  unsharedPlans.delete(device);
  endWatering(at);
  Object.assign(device, { ...pause, pausedMode: device.currentMode, currentMode: 'N', ecoW: 0 });
  lastPauses.set(device, pause);
}

/** Ends a pause. Leaves out devices whose pause the user has already ended, or that he has paused again. */
function end(pause: Pause, paused: EndDeviceRecord[]): EndDeviceRecord[] {
  const devices = paused.filter((device) => device.pausedMode && lastPauses.get(device) === pause);
  for (const device of devices) Object.assign(device, { currentMode: device.pausedMode, pausedMode: '', mqId: '' });
  return devices;
}
