import type { GatewayRecord } from '../../src/protocol/records.ts';
import { findGateway, needOnline } from '../find.ts';
import { push, toAll, toAsker } from '../server/phones.ts';
import { restartGateway } from '../simulation/contact.ts';
import type { Answers } from './answer.ts';

const PARTS = 20;
const PART_TAKES = 1000;

/** Firmware that waits for a restart of its gateway. */
const waiting = new WeakMap<GatewayRecord, string>();

/** New firmware for gateways, and their restart. */
export const firmware: Answers = {
  downloadFwFromApp({ gMacaddr, dataStore, gVer }, who) {
    const gateway = findGateway(who, { gMacaddr });
    needOnline(gateway);
    toAll(who, 'downloadFwFromApp-res', { result: 'Succeed', gMacaddr });
    for (let cur = 1; cur <= PARTS; cur++) {
      const message = { result: 'progress', gMacaddr, cur, total: PARTS };
      who.world.clock.after(cur * PART_TAKES, () => toAll(who, 'downloadFwFromApp-res', message));
    }
    who.world.clock.after((PARTS + 1) * PART_TAKES, () => {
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
