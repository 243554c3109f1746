import type { HomeDeviceInfo, HomePlan, HomeSchedule, LocalReplies, LocalRequest } from '../../src/protocol/local.ts';
import type { DurationSlot, EndDeviceRecord } from '../../src/protocol/records.ts';
import { uninterrupted } from '../answers/plans.ts';
import type { DeviceAt } from '../find.ts';
import type { GatewayAt } from '../simulation/contact.ts';
import { partsOf, wallTime } from '../simulation/gateway-time.ts';
import type { Piece } from '../simulation/pieces.ts';
import { endInstantWatering, endWatering, startWatering, stopWatering } from '../simulation/watering.ts';
import { slotsOf, takenPlan, toldPlan, type Dialect } from './home-plans.ts';
import { onGateway, unsharedPlans } from './unshared-plans.ts';

/** How a browser test wants a gateway to behave on the home network. */
export interface Manners {
  /** The gateway receives requests, but neither obeys nor answers them. */
  silent?: boolean;
  /** The gateway refuses to take plans and to delete them. */
  refusing?: boolean;
  /** The gateway doesn't tell the server which plans it takes. */
  secretive?: boolean;
}

const TEXT_SLOTS_FROM = 30080;

/**
 * Milliseconds until a gateway has told the server which plan it took. A phone that asks the server before is told the
 * old one.
 */
const SERVER_HEARS_AFTER = 1000;

/** The answer of a gateway to a phone on the home network; undefined if it doesn't know the request. */
export function answerAtHome(
  at: GatewayAt,
  manners: Manners,
  request: LocalRequest,
): LocalReplies[keyof LocalReplies] | undefined {
  const { world, gateway } = at;
  const devices = gateway.pendravel ?? [];
  switch (request.head) {
    case 'getGwInfo': {
      const time = wallTime(gateway, world.clock.now()).toISOString();
      return {
        gId: gateway.macaddr,
        ver: gateway.gVer,
        name: gateway.name,
        server_linked: gateway.status !== 'Not connected',
        localtime: time.slice(0, 19).replace(/[-:]/g, '').replace('T', ':'),
        end_devs: devices.map(({ macaddr }) => macaddr),
      };
    }
    case 'getEDInfo': {
      const asked = devices.filter(({ macaddr }) => macaddr === request.tId?.[0]);
      return { gId: gateway.macaddr, dev: asked.map((device) => deviceInfo({ ...at, device })) };
    }
    case 'setPnWkMode':
      return obey(request.gMacAddr, request.sch?.macaddr, (device) => takePlan(device, request.sch, manners));
    case 'delPnWkMode':
      return obey(request.gMacaddr, request.tMacaddr, (device) =>
        keep(device, () => ({ currentMode: 'N', monthMode: [] }), manners),
      );
  }

  function obey(gatewayId: string, deviceId: string, order: (device: DeviceAt) => void): { result: string } {
    const device = devices.find(({ macaddr }) => macaddr === deviceId);
    if (manners.refusing || gatewayId !== gateway.macaddr || !device) return { result: 'Failed' };
    try {
      order({ ...at, device });
      return { result: 'Succeed' };
    } catch {
      return { result: 'Failed' };
    }
  }
}

function deviceInfo(at: DeviceAt): HomeDeviceInfo {
  const { macaddr: id, name, tType: t, tVer: ver, status, battery: batlvl, signal: siglvl = 0 } = at.device;
  const { wc, rainF, rainP, fallAF, valveBrokenAF, noWaterAF } = at.device;
  const sch = { wc, rainF, rainP, fallAF, valveBrokenAF, noWaterAF, ...toldPlan(onGateway(at.device), dialectOf(at)) };
  return { id, name, t, ver, link: status === 'Connected', batlvl, siglvl, sch };
}

function takePlan(at: DeviceAt, sch: HomePlan & HomeSchedule, manners: Manners): void {
  const { manualMode: instant } = sch;
  const pulses = instant?.slots && slotsOf(instant.slots, dialectOf(at));
  keep(at, () => ({ currentMode: sch.mode, ...takenPlan(at.device, sch, dialectOf(at)) }), manners);
  if (!instant) return;
  if (instant.action) startWatering(at, piecesOfPulses(pulses ?? [{ H: 0, M: 0, D: instant.duration }]), 'app');
  else stopWatering(at);
}

/**
 * Makes the device keep to this plan alone, without returning to an older one. An instant watering doesn't end a pause.
 */
function keep(at: DeviceAt, planFor: () => Partial<EndDeviceRecord>, { secretive }: Manners): void {
  const { world, gateway, device } = at;
  const taken = planFor();
  if (taken.currentMode !== 'M') endInstantWatering(at);
  // A deleted plan waters no more; one that another replaces may go on for now.
  if (taken.currentMode === 'N') endWatering(at);
  unsharedPlans.set(device, taken);
  if (secretive) return;
  world.clock.after(SERVER_HEARS_AFTER, () => {
    if (unsharedPlans.get(device) !== taken || gateway.status === 'Not connected') return;
    unsharedPlans.delete(device);
    for (const stored of device.intervalMode) stored.act = false;
    // The plan is worked out anew, as other phones may have changed the stored plans meanwhile.
    Object.assign(device, taken.currentMode === 'M' ? { doBack: false, ecoW: 0 } : uninterrupted, planFor());
  });
}

function piecesOfPulses(pulses: DurationSlot[]): Piece[] {
  const startOf = ({ H, M }: DurationSlot) => H * 60 + M;
  return pulses.map((pulse, index) => {
    const next = pulses[index + 1];
    return { seconds: pulse.D * 60, pause: next && (startOf(next) - startOf(pulse) - pulse.D) * 60, eco: true };
  });
}

const dialectOf = ({ world, gateway }: GatewayAt): Dialect => ({
  asText: Number.parseInt(gateway.gVer.slice(1, 7), 10) >= TEXT_SLOTS_FROM,
  month: partsOf(gateway, world.clock.now()).X,
});
