import type { GatewayRecord } from '../../src/protocol/records.ts';
import { findGateway, needOnline } from '../find.ts';
import { push, toAll, toAsker } from '../server/phones.ts';
import { restartGateway } from '../simulation/contact.ts';
import { Refusal, type Answers } from './answer.ts';

const PARTS = 20;
/** Real gateways need minutes for all. */
export const pace = { part: 1000 };

/** Firmware that waits for a restart of its gateway. */
const waiting = new WeakMap<GatewayRecord, string>();

/** Gateways that are taking new firmware now. */
const writing = new WeakSet<GatewayRecord>();

/** New firmware for gateways, and their restart. */
export const firmware: Answers = {
  downloadFwFromApp({ gMacaddr, dataStore, gVer }, who) {
    const gateway = findGateway(who, { gMacaddr });
    needOnline(gateway);
    if (writing.has(gateway)) throw new Refusal('busy');
    writing.add(gateway);
    toAll(who, 'downloadFwFromApp-res', { result: 'Succeed', gMacaddr });
    for (let cur = 1; cur <= PARTS; cur++) {
      const message = { result: 'progress', gMacaddr, cur, total: PARTS };
      who.world.clock.after(cur * pace.part, () => toAll(who, 'downloadFwFromApp-res', message));
    }
    who.world.clock.after((PARTS + 1) * pace.part, () => {
      writing.delete(gateway);
      waiting.set(gateway, dataStore + String(gVer).padStart(6, '0') + gateway.gVer.slice(7));
      push(who.owner, 'updateFirmwareSucceed', {});
    });
  },

  rebootGW({ gMacaddr }, who) {
    const { world, owner } = who;
    const gateway = findGateway(who, { gMacaddr });
    needOnline(gateway);
    toAsker(who, 'rebootGW-res', { result: 'Succeed' });
    gateway.gVer = waiting.get(gateway) ?? gateway.gVer;
    waiting.delete(gateway);
    restartGateway({ world, owner, gateway });
  },
};
