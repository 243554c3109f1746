/*
 * Adds, removes and moves end devices and extenders, which live in two separate lists of a
 * gateway. A device with outlets has one record for each of them, so removal and moving work on
 * all records that recordsOf finds for an ID. New and moved devices start as "Not connected" and
 * come online later through a timer on the world's clock. The topology is told again whenever a
 * device leaves or connects.
 */
import { DeviceType, outletCount, valveController } from '../../src/protocol/device-types.ts';
import { bareId } from '../../src/protocol/ids.ts';
import type { EndDeviceRecord, ExtenderRecord, GatewayRecord } from '../../src/protocol/records.ts';
import { kindOf } from '../demo/labels.ts';
import { findGateway } from '../find.ts';
import { device, extender } from '../records.ts';
import { toAll, type Caller } from '../server/phones.ts';
import { recordsOf, restartGateway, setDeviceOnline, type ContactRecord } from '../simulation/contact.ts';
import { tellTopology } from '../simulation/topology.ts';
import { followDevice } from '../simulation/watering.ts';
import { Refusal, resultAt, type Answers } from './answer.ts';

/** Milliseconds until the gateway is in contact with a new device. */
const CONNECTS_AFTER = 10_000;
/**
 * Milliseconds that are handed to restartGateway for the target of a move.
 */
const TARGET_RESTARTS_AFTER = 15_000;

/** End devices and extenders come, go, and change their gateway. */
export const devices = {
  addPendravel({ gMacaddr, tMacaddr, latchType, fmt }, who) {
    const gateway = findGateway(who, { gMacaddr });
    const type = kindOf(tMacaddr);
    if (type === undefined) throw new Refusal('InvalidID');
    if (type === 'gateway') throw new Refusal('gatewayID');
    const macaddr = bareId(tMacaddr);
    const everywhere = who.world.owners.flatMap(({ nexora }): GatewayRecord[] => nexora);
    // An ID may be in use once among all owners of this world. The holder decides the answer:
    // "Existing" for the same gateway, "tUsedError" for another.
    const holder = everywhere.find((one) => recordsOf(one, macaddr).length);
    if (holder) throw new Refusal(holder === gateway ? 'Existing' : 'tUsedError');
    const fresh = { macaddr, status: 'Not connected' } as const;
    const added = type === DeviceType.extender ? extender(fresh) : device({ ...fresh, tType: type, latchType, fmt });
    const message = { result: resultAt(gateway), gMacAddr: gateway.macaddr, t: type, pendravel: withoutPlans(added) };
    // Phones get one record for the whole device, even where the gateway then stores several
    // outlets.
    toAll(who, 'addPendravel-res', message);
    if (type === DeviceType.extender) (gateway.ext ??= []).push(added as ExtenderRecord);
    else (gateway.pendravel ??= []).push(...splitIntoOutlets(added as EndDeviceRecord));
    connectLater(who, gateway, macaddr, CONNECTS_AFTER);
  },

  removePendravel({ gMacaddr, tMacaddr, t, gIndex, tIndex }, who) {
    const gateway = findGateway(who, { gMacaddr });
    // Removing an outlet removes its whole device.
    take(gateway, tMacaddr.split('_')[0]);
    toAll(who, 'removePendravel-res', { result: resultAt(gateway), rm: true, t, gIndex, tIndex });
    tellTopology(who.owner, gateway);
  },

  movePendravel({ gMacaddr, targetGmacaddr, tMacaddr, t, gIndex, targetGindex }, who) {
    const target = findGateway(who, { gMacaddr: targetGmacaddr });
    const source = findGateway(who, { gMacaddr });
    // Both gateways have been found by now, so a wrong target cannot leave the device taken out
    // and placed nowhere.
    const moved = take(source, tMacaddr);
    for (const one of moved) {
      one.status = 'Not connected';
      if (t === DeviceType.extender) (target.ext ??= []).push(one as ExtenderRecord);
      else (target.pendravel ??= []).push(withoutValves(one as EndDeviceRecord));
      followDevice(target, one);
    }
    const message = { result: 'Succeed', tMacaddr, t, gIndex, targetGindex };
    toAll(who, 'movePendravel-res', message);
    tellTopology(who.owner, source);
    // An offline target has no contact to restart, so the moved records simply stay "Not
    // connected".
    if (target.status === 'Not connected') return;
    restartGateway({ world: who.world, owner: who.owner, gateway: target }, TARGET_RESTARTS_AFTER);
    // The device follows well after the restart: 15,000 + 2 × 10,000 = 35,000 ms after the move.
    connectLater(who, target, tMacaddr, TARGET_RESTARTS_AFTER + 2 * CONNECTS_AFTER);
  },
} satisfies Answers;

/** A new device's record as the server sends it: without the lists of plans, as none has been stored yet. */
const withoutPlans = <Added extends object>(added: Added): Added =>
  Object.fromEntries(Object.entries(added).filter(([, value]) => !Array.isArray(value) || value.length)) as Added;

/**
 * Makes one record for each outlet, with an ID ending in _1, _2 and so on. Two outlets of A become
 * A_1 and A_2 with numbered names; a single outlet becomes A_1 but keeps the device's name. Types
 * without an outlet count stay one plain record. Each outlet gets its own clone, so that their
 * plans can differ.
 */
function splitIntoOutlets(one: EndDeviceRecord): EndDeviceRecord[] {
  const { macaddr, tType = 0 } = one;
  const count = outletCount[tType];
  if (!count) return [one];
  const name = valveController.has(tType) ? 'Morvane' : 'Pendravel';
  return Array.from({ length: count }, (_, index) => ({
    ...structuredClone(one),
    macaddr: `${macaddr}_${index + 1}`,
    name: count > 1 ? `${name}_${index + 1}` : one.name,
  }));
}

/** Takes all records of a device out of its gateway. */
function take(gateway: GatewayRecord, id: string): ContactRecord[] {
  const taken = recordsOf(gateway, id);
  if (!taken.length) throw new Refusal('tNotMatch');
  const isLeft = (one: ContactRecord) => !taken.includes(one);
  gateway.pendravel = gateway.pendravel?.filter(isLeft);
  gateway.ext = gateway.ext?.filter(isLeft);
  // Batches need end devices, so the flags and the index are reset once the last one is gone.
  // Remaining extenders do not prevent this.
  if (!gateway.pendravel?.length) Object.assign(gateway, { chainSC: [], chainIdx: 0 });
  return taken;
}

/**
 * Changes the record in place and returns the same object, so the caller's reference stays the one
 * stored in the target. Mode Z falls back to N, as the valve list is emptied.
 */
const withoutValves = (one: EndDeviceRecord): EndDeviceRecord =>
  Object.assign(one, { slaveV: [], currentMode: one.currentMode === 'Z' ? 'N' : one.currentMode });

/**
 * Keeps the ID and looks the record up again when the time is over, because the device may have
 * been removed or the gateway may have gone offline meanwhile. In both cases nothing happens, and
 * no new attempt is scheduled.
 */
function connectLater({ world, owner }: Caller, gateway: GatewayRecord, id: string, ms: number): void {
  world.clock.after(ms, () => {
    const [one] = recordsOf(gateway, id);
    if (!one || gateway.status === 'Not connected') return;
    setDeviceOnline({ world, owner, gateway }, one, true);
    tellTopology(owner, gateway);
  });
}
