/*
 * Lists the commands that deal with alerts, flow, frost and valves, and hands them to answerTable,
 * which makes a group of tests from each row. A row's prepare changes the cloud's records before
 * the app signs in, so both sides start alike; its act then does on the app's records what a user
 * would do. Where act is an array, its parts run in order: the first opens a question, and answer
 * replies to it. The other and otherValues fields are laid over the sent command to make the one
 * from another phone.
 */
import { answer } from '@fixtures/pop-ups';
import { saveAlertEmails } from '@/alarms/alerts/alert-emails';
import { changeAlert } from '@/alarms/alerts/alert-switches';
import { dismissAlarm } from '@/alarms/alerts/dismissal';
import { antiFreeze } from '@/alarms/anti-freeze/anti-freeze';
import { editAntiFreeze, saveAntiFreeze } from '@/alarms/anti-freeze/anti-freeze-settings';
import { advancedFlowDraft, openAdvancedFlow, saveAdvancedFlow } from '@/alarms/flow/advanced-flow';
import { editFlowCorrection } from '@/alarms/flow/flow-meter';
import { changeFlowOption } from '@/alarms/flow/flow-options';
import { openFlowThreshold, saveFlowThreshold, thresholdDraft } from '@/alarms/flow/flow-threshold';
import {
  activateMasterValve,
  deactivateMasterValve,
  editZoneValves,
  masterValveDraft,
} from '@/alarms/valves/master-valve';
import { changeBatteryKind, changeValveKind, editValvePulse } from '@/alarms/valves/valve-settings';
import { DeviceType } from '@/protocol/device-types';
import { answerTable, row } from './table.ts';

/** A device that leaves the watching of its flow to the server. */
const simple = { tType: DeviceType.flowTapTimer2, tVer: 'P0410352603011200' };

answerTable([
  row({
    command: 'activateAcc',
    // Both devices need the alert on. The test with another phone switches off that of the roses,
    // and it fails if the cloud's record doesn't change.
    prepare: ({ lawn, roses }) => (lawn.fallAF = roses.fallAF = true),
    act: ({ lawn }) => changeAlert(lawn, 'fallAF', false),
    other: (_, { roses }) => ({ tId: roses.macaddr }),
    takes: 2,
  }),
  row({
    command: 'changeSubAlarm',
    prepare: ({ lawn }) => Object.assign(lawn, simple, { noWaterAF: true, valveBrokenAF: true }),
    act: ({ lawn }) => changeAlert(lawn, 'noWaterAF', false),
    // Another alert of the same device counts as another thing, so its answer must not end the
    // wait for noWaterAF.
    other: () => ({ alarm: 'valveBrokenAF' as const }),
  }),
  row({
    command: 'dischargeAlarm',
    prepare: ({ lawn }) => Object.assign(lawn, { noWater: true, valveBroken: true }),
    act: ({ lawn }) => [dismissAlarm(lawn, 'noWater'), answer(true)],
    other: () => ({ alarm: 'valveBroken' as const }),
  }),
  row({
    command: 'dischargePipeCheckAlarm',
    prepare: ({ lawn }) => Object.assign(lawn, simple, { pbFlag: true, pcFlag: true }),
    act: ({ lawn }) => [dismissAlarm(lawn, 'pbFlag'), answer(true)],
    other: () => ({ alarm: 'pcFlag' as const }),
  }),
  row({
    command: 'updatePipeCheckStatus',
    act: ({ home, lawn }) => changeFlowOption(home, lawn, 'wcd', true),
    other: () => ({ flag: 'cvf' as const }),
  }),
  row({
    command: 'editPipeCheckThrd',
    // The draft is shared by the module, so the order matters: open it for the lawn, set the rate,
    // then save.
    act: ({ lawn }) => [openFlowThreshold(lawn, 'pbThrd'), (thresholdDraft.rate = 10), saveFlowThreshold()],
    otherValues: () => ({ thrd: 80_000 }),
  }),
  row({
    command: 'editAdvFlow',
    act({ lawn }) {
      openAdvancedFlow(lawn);
      Object.assign(advancedFlowDraft, { sdm: 20, sds: 0, sdo: true });
      saveAdvancedFlow();
    },
    // The same rule, but with a push message in place of the shut-off.
    otherValues: () => ({ value: { sdm: 20, sds: 0, sdp: true, sdo: false } }),
    tells: true,
  }),
  row({
    command: 'editSafp',
    act: ({ home, lawn }) => [
      editAntiFreeze(lawn),
      saveAntiFreeze(lawn.macaddr, { ...antiFreeze(home, lawn), saft: -2 }),
    ],
    // Copies the value that was sent and changes saft alone, from -2 to 3, so the two commands
    // differ in nothing else.
    otherValues: ({ value }) => ({ value: { ...value, saft: 3 } }),
  }),
  row({
    command: 'editFmc',
    act: ({ lawn }) => [editFlowCorrection(lawn), answer('1.2')],
    other: (_, { roses }) => ({ tMacaddr: roses.macaddr }),
  }),
  row({
    command: 'saveAlarmEmail',
    // Has neither other nor otherValues, so answerTable leaves out the two tests with another
    // phone.
    act: ({ home }) => saveAlertEmails(home, { email2: 'sam@example.com', email3: '' }),
  }),
  row({
    command: 'activateMVMode',
    act({ home, lawn, roses }) {
      editZoneValves(home, lawn);
      const draft = masterValveDraft({ gateway: home, device: lawn });
      activateMasterValve(lawn.macaddr, { ...draft, slaveV: [roses.macaddr] });
    },
    // The master valve is the same in both commands and only the valve under it differs, which
    // makes this a case of other values.
    otherValues: (_, { valve }) => ({ slaveV: [valve.macaddr] }),
  }),
  row({
    command: 'deactMasterValve',
    prepare({ lawn, roses, valve }) {
      // The roses become a master too; otherwise the other phone's command would have nothing to
      // switch off.
      for (const master of [lawn, roses]) Object.assign(master, { currentMode: 'Z', slaveV: [valve.macaddr] });
    },
    act: ({ lawn }) => [deactivateMasterValve(lawn.macaddr), answer(true)],
    other: (_, { roses }) => ({ tId: roses.macaddr }),
  }),
  row({
    command: 'setPulseWidth',
    prepare: ({ home }) =>
      home.pendravel!.forEach((one) =>
        Object.assign(one, { pulse: 100, pulseC: 100, chargeDur: 100, chargeDurC: 100 }),
      ),
    act: ({ valve }) => [editValvePulse(valve, 'pulse'), answer('60')],
    // Home holds Lawn, Roses, Valve and Second valve, in this order. The act edits index 2, so
    // index 3 is the other outlet.
    other: (_, { home }) => ({ tMacaddr: home.pendravel![3].macaddr, tIndex: 3 }),
    tells: true,
  }),
  row({
    command: 'editBatt',
    act: ({ home, valve }) => changeBatteryKind(home, valve, 2),
    otherValues: () => ({ value: 3 as const }),
    tells: true,
  }),
  row({
    command: 'editLatchType',
    // The comparison of records treats 0 like a missing field. Starting from 2 makes the step to 0
    // visible as a change.
    prepare: ({ valve }) => (valve.latchType = 2),
    act: ({ home, valve }) => changeValveKind(home, valve, 0),
    otherValues: () => ({ latchType: 2 as const }),
  }),
]);
