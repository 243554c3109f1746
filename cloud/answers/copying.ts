/*
 * Copies the plan fields of one device to another, on the same gateway or a different one, and
 * tells all phones.
 */
import { copiedFields } from '../../src/protocol/copied-fields.ts';
import { deviceAt, findGateway } from '../find.ts';
import { toAll } from '../server/phones.ts';
import { need, type Answers } from './answer.ts';

/** Copying the plans of one device to another. */
export const copying = {
  copyPlan({ sourceGId, targetGId, sourceTindex, targetTindex, ...places }, who) {
    const source = deviceAt(findGateway(who, { gMacaddr: sourceGId }), sourceTindex);
    const target = deviceAt(findGateway(who, { gMacaddr: targetGId || sourceGId }), targetTindex);
    // The target must be another device, in mode N or M and with no watering totals set; otherwise
    // its plans stay untouched.
    need(source !== target && ['N', 'M'].includes(target.currentMode) && !target.total && !target.totalSec);
    // Cloning keeps the devices independent: a later edit of a slot in one must not show up in the
    // other.
    for (const field of copiedFields) Object.assign(target, { [field]: structuredClone(source[field]) });
    for (const plan of target.intervalMode) plan.act = false;
    Object.assign(target, { pausedMode: '', mqId: '' });
    const { sourceGindex, targetGindex } = places;
    toAll(who, 'copyPlan-res', { result: 'Succeed', sourceGindex, targetGindex, sourceTindex, targetTindex });
  },
} satisfies Answers;
