import { findDevice, findGateway } from '../find.ts';
import { push, toAll } from '../server/phones.ts';
import { sleepTimeOf, startWatering } from '../simulation/watering.ts';
import { need, type Answers } from './answer.ts';
import { keepInstant, reachableDevice } from './instant.ts';

const MINUTE = 60_000;

/** How water is measured, counted and paid. */
export const waterMeter = {
  editFmc({ gMacaddr, tMacaddr, fmc }, who) {
    need(fmc >= 0.1 && fmc <= 10);
    findDevice(who, { gMacaddr, tMacaddr }).device.fmc = fmc;
    toAll(who, 'editFmc-res', { result: 'Succeed', gMacaddr, tMacaddr, fmc });
  },

  /** The device waters for so many minutes, and reports the result at the end. */
  calibrateFlowMeter({ gMacaddr, tId, duration }, who) {
    const at = reachableDevice(who, { gId: gMacaddr, tId });
    need(Number.isInteger(duration) && duration >= 2 && duration <= 11 && at.device.fmt === 1);
    toAll(who, 'calibrateFlowMeter-res', { result: 'Succeed', gMacaddr, tMacaddr: tId });
    keepInstant(who, at, { action: true, duration, wType: 'd', multi: false });
    startWatering(at, [{ seconds: duration * 60 }], 'app');
    at.world.clock.after(sleepTimeOf(at.world, at.gateway) + duration * MINUTE, () =>
      push(at.owner, 'fmCalResult', { gId: gMacaddr, tId, code: at.device.fms === 'on' ? 0 : 3 }),
    );
  },

  editWf({ gId, wf }, who) {
    const gateway = findGateway(who, { gId });
    need(Number(wf) > 0);
    gateway.wf = Number(wf);
    toAll(who, 'editWf-res', { result: 'Succeed', gMacaddr: gateway.macaddr, wf });
  },

  editCu({ gId, cu }, who) {
    const gateway = findGateway(who, { gId });
    need(cu === 'G' || cu === 'F');
    gateway.cu = cu;
    toAll(who, 'editCu-res', { result: 'Succeed', gMacaddr: gateway.macaddr, cu });
  },

  changeVolU({ volU }, who) {
    need(volU === 'L' || volU === 'G');
    who.owner.volU = volU;
    toAll(who, 'changeVolU-res', { result: 'Succeed', volU });
  },
} satisfies Answers;
