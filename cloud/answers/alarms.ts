/*
 * Changes which faults a device reports and at which thresholds, and clears alarms that have been
 * raised. Most answers look up the device, check the values, write them into its record and tell
 * all phones. Settings that concern one user or the e-mail addresses are confirmed to the asking
 * phone alone. Some flow settings are followed by a work mode sync for the asking phone.
 */
import { flowOptions, isAlarm, ruleFields } from '../../src/protocol/alarm-fields.ts';
import { findDevice, findGateway, needOnline, outletsOf } from '../find.ts';
import { toAll, toAsker } from '../server/phones.ts';
import { sensorOf } from '../simulation/faults.ts';
import { sleepTimeOf } from '../simulation/watering.ts';
import { need, type Answers } from './answer.ts';
import { syncWorkMode } from './device-settings.ts';
import { reachableDevice } from './instant.ts';

/** Which faults devices tell of, who hears of them, and their end. */
export const alarms = {
  activateAcc({ status, gId, tId }, who) {
    const { gateway, device, world } = reachableDevice(who, { gId, tId });
    toAsker(who, 'activateAcc-res', { result: 'Succeed' });
    // The asker gets its reply at once, but the device takes the setting over after its sleep
    // time. Until then the records keep the old value, and accFnStatus tells all phones when it
    // has changed. The setting is written to all outlets, as they share one device.
    world.clock.after(sleepTimeOf(world, gateway), () => {
      for (const outlet of outletsOf(gateway, device.macaddr)) outlet.fallAF = status;
      toAll(who, 'accFnStatus', { gId, ...sensorOf(device), status });
    });
  },

  changeSubAlarm({ gId, tId, alarm, flag }, who) {
    const { device } = reachableDevice(who, { gId, tId });
    need(alarm === 'valveBrokenAF' || alarm === 'noWaterAF');
    device[alarm] = flag;
    toAll(who, 'changeSubAlarm-res', { result: 'Succeed', gId, tId, alarm, flag });
  },

  changePn5Of(_, who) {
    who.owner.pn5of = true;
    toAsker(who, 'changePn5Of-res', { result: 'Succeed' });
  },

  saveAlarmEmail({ gId, email2, email3 }, who) {
    // The addresses belong to the gateway's record, so this works while the gateway is offline.
    Object.assign(findGateway(who, { gId }), { email2, email3 });
    toAsker(who, 'saveAlarmEmail-res', { result: 'Succeed' });
  },

  dischargeAlarm({ gId, tId, alarm }, who) {
    const { gateway, device } = findDevice(who, { gId, tId });
    needOnline(gateway);
    need(isAlarm(alarm));
    // A fall concerns the whole device, so its flag is cleared on all outlets. Other alarms end on
    // the addressed record alone.
    for (const one of alarm === 'fallFlag' ? outletsOf(gateway, tId) : [device]) one[alarm] = false;
    toAll(who, 'dischargeAlarm-res', { result: 'Succeed', gId, tId, alarm });
  },

  dischargePipeCheckAlarm({ gMacaddr, tMacaddr, alarm }, who) {
    const { gateway, device } = findDevice(who, { gMacaddr, tMacaddr });
    needOnline(gateway);
    need(alarm === 'pbFlag' || alarm === 'pcFlag');
    device[alarm] = false;
    toAll(who, 'dischargePipeCheckAlarm-res', { result: 'Succeed', gMacaddr, tMacaddr, alarm });
  },

  updatePipeCheckStatus({ gMacaddr, tMacaddr, flag, action }, who) {
    const { gateway, device } = findDevice(who, { gMacaddr, tMacaddr });
    needOnline(gateway);
    need(flowOptions.includes(flag) && typeof action === 'boolean');
    device[flag] = action;
    toAll(who, 'updatePipeCheckStatus-res', { result: 'Succeed', gMacaddr, tMacaddr, flag, action });
    // Of the flow options, wcd is the one that is followed by a sync.
    if (flag === 'wcd') syncWorkMode(who, { gMacaddr, tMacaddr });
  },

  editPipeCheckThrd({ gMacaddr, tMacaddr, flag, thrd, max, pDelay }, who) {
    const { gateway, device } = findDevice(who, { gMacaddr, tMacaddr });
    needOnline(gateway);
    // All three must be whole numbers, with thrd above 0 and max from 1 to 5. A max of 5 passes, 6
    // is refused.
    need([thrd, max, pDelay].every(Number.isInteger) && thrd > 0 && max >= 1 && max <= 5);
    // Both thresholds share the one pDelay field, so editing either of them replaces the delay of
    // the other.
    if (flag === 'pbThrd') Object.assign(device, { pbThrd: thrd, pbm: max, pDelay });
    else Object.assign(device, { pcThrd: thrd, pcm: max, pDelay });
    toAll(who, 'editPipeCheckThrd-res', { result: 'Succeed', gMacaddr, tMacaddr, flag, thrd, max, pDelay });
  },

  editAdvFlow({ gMacaddr, tMacaddr, value }, who) {
    const { gateway, device } = findDevice(who, { gMacaddr, tMacaddr });
    needOnline(gateway);
    // Copies the known rule fields and nothing else from the payload. A field that value lacks is
    // overwritten with undefined, so the phone has to send the full set.
    Object.assign(device, Object.fromEntries(ruleFields.map((field) => [field, value[field]])));
    toAll(who, 'editAdvFlow-res', { result: 'Succeed', gMacaddr, tMacaddr, value });
    syncWorkMode(who, { gMacaddr, tMacaddr });
  },
} satisfies Answers;
