import type { GatewayRecord } from '../../src/protocol/records.ts';
import { findGateway, needOnline } from '../find.ts';
import { push, toAll, toAsker } from '../server/phones.ts';
import { restartGateway } from '../simulation/contact.ts';
import { Refusal, type Answers } from './answer.ts';

const PARTS = 20;

/** Milliseconds for each part; real gateways need minutes for all of them. */
export const pace = { part: 1000 };

/** New firmware that its gateway is taking, or that waits there for a restart. */
const images = new WeakMap<GatewayRecord, { gVer: string; isComplete: boolean }>();

/** New firmware for gateways, and their restart. */
export const firmware = {
  downloadFwFromApp({ gMacaddr, dataStore, gVer }, who) {
    const gateway = findGateway(who, { gMacaddr });
    needOnline(gateway);
    if (images.get(gateway)?.isComplete === false) throw new Refusal('busy');
    const image = { gVer: dataStore + String(gVer).padStart(6, '0') + gateway.gVer.slice(7), isComplete: false };
    images.set(gateway, image);
    toAll(who, 'downloadFwFromApp-res', { result: 'Succeed', gMacaddr });
    for (let cur = 1; cur <= PARTS; cur++) {
      const message = { result: 'progress', gMacaddr, cur, total: PARTS };
      who.world.clock.after(cur * pace.part, () => toAll(who, 'downloadFwFromApp-res', message));
    }
    who.world.clock.after((PARTS + 1) * pace.part, () => {
      image.isComplete = true;
      push(who.owner, 'updateFirmwareSucceed', {});
    });
  },

  rebootGW({ gMacaddr }, who) {
    const { world, owner } = who;
    const gateway = findGateway(who, { gMacaddr });
    needOnline(gateway);
    toAsker(who, 'rebootGW-res', { result: 'Succeed' });
    const image = images.get(gateway);
    if (image?.isComplete) gateway.gVer = image.gVer;
    restartGateway({ world, owner, gateway });
  },
} satisfies Answers;
