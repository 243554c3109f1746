/*
 * Pairs commands about watering, rain and temperature rules with an action that sends each one
 * and, in nearly all rows, with values that would make an answer disagree with the request. Small
 * helpers bring the garden's records or the shared instantDraft into a known state and then go
 * through the app's own functions, so a row tests the command as the app builds it. In a row,
 * prepare changes records that act relies on, and otherValues or other supplies the deviating
 * fields. The finished rows go to answerTable in one list.
 */
import { wait } from '@fixtures/time';
import { changeRainUnit } from '@/devices/gateway/rain-unit';
import { changeWeatherView } from '@/history/weather/forecast';
import { rainSettings, saveRainSettings, type RainSettings } from '@/history/weather/rain-skip';
import { rulesOf, saveRules, type RuleOwner } from '@/history/weather/temperature';
import { typedRules, type TypedRules } from '@/history/weather/temperature-rules';
import { planHandle } from '@/plans/stored/plan-handle';
import type { ChainRow } from '@/protocol/records';
import { ALL_GATEWAYS } from '@/watering/batch/batch-plans';
import { startShortcut, stopShortcut, toggleShortcut } from '@/watering/batch/batch-shortcuts';
import { fillInstantDraft, instantDraft } from '@/watering/instant/instant-draft';
import { changeInstantSwitch, sendInstantDraft } from '@/watering/instant/instant-switch';
import { intervalPlan } from '../../cloud/records.ts';
import { answerTable, row, type Garden } from './table.ts';

/**
 * The choice is laid over the draft after it has been filled, so its fields win. In the other
 * order the filling could overwrite them.
 */
function water({ home, lawn }: Garden, choice: Partial<typeof instantDraft>): void {
  fillInstantDraft(home, lawn);
  Object.assign(instantDraft, choice);
  sendInstantDraft();
}

/** The batch begins in an hour, so that nothing flows while the answers come. */
const later: ChainRow = { use: true, dm: 10, start: '1', delay: 60 };

/**
 * The batch sits at position 0, the one that the shortcuts below start. Each device gets its own
 * copy of the row, so a change to one cannot reach the others.
 */
const saveBatch = ({ lawn, roses, orchard }: Garden) =>
  [lawn, roses, orchard.pendravel![0]].forEach((device) => (device.chainMode = [{ ...later }]));

/**
 * Leaves the lawn in the middle of a run of 10, with a batch row in use, so that switching off and
 * stopping a batch both have something to end.
 */
function inInstantMode({ lawn }: Garden): void {
  Object.assign(lawn, { currentMode: 'M', doBack: true, doBackSwitch: true, chainMode: [later] });
  lawn.manualMode = [{ action: true, duration: 10, wType: 'd' }];
}

/**
 * Starts from the settings in force, so that the saved set is complete and differs only in the
 * named fields.
 */
const setRain = ({ home, lawn }: Garden, change: Partial<RainSettings>) =>
  saveRainSettings(lawn.macaddr, { ...rainSettings({ gateway: home, device: lawn }), ...change });

/**
 * The owner must already have rules: without them, reading settings throws.
 */
const setRules = (owner: RuleOwner, change: Partial<TypedRules>) =>
  saveRules(owner, { ...typedRules(rulesOf(owner)!.settings), ...change });

answerTable([
  row({
    command: 'activateManualMode',
    case: 'by duration',
    act: (garden) => water(garden, { duration: '10' }),
    otherValues: () => ({ duration: 20 }),
  }),
  row({
    command: 'activateManualMode',
    case: 'by volume',
    act: (garden) => water(garden, { wType: 'v', volExp: 200, fsDur: 90 }),
    otherValues: () => ({ volExp: 300 }),
  }),
  row({
    command: 'activateManualMode',
    case: 'off',
    prepare: inInstantMode,
    act: ({ home, lawn }) => changeInstantSwitch(home, lawn, 'off'),
    // The command switches off, so an answer with action true contradicts it.
    other: () => ({ action: true, duration: 5 }),
  }),
  row({
    command: 'activateManualMode',
    case: 'of a batch stop',
    prepare: inInstantMode,
    async act({ home }) {
      stopShortcut(home.macaddr, 0);
      await wait(1);
    },
  }),
  row({
    command: 'activateMultiInstant',
    act: (garden) => water(garden, { multi: true, multiInst: [5, 7].map((dur) => ({ name: '', dur, off: 2 })) }),
    // The total fits the changed runs: two runs of 9 make 18, where 5 and 7 were sent.
    otherValues: ({ multiInst }) => ({ duration: 18, multiInst: multiInst.map((run) => ({ ...run, dur: 9 })) }),
  }),
  row({
    command: 'saveChainMode',
    prepare: saveBatch,
    act: ({ home }) => startShortcut(home.macaddr, 0),
    otherValues: ({ chainMode }) => ({ chainMode: chainMode.map((one) => ({ ...one, dm: 30 })) }),
    takes: 2,
  }),
  row({
    command: 'saveAllChainMode',
    prepare: saveBatch,
    act: () => startShortcut(ALL_GATEWAYS, 0),
    // Dropping the first entry leaves an answer that lacks one of the prepared devices.
    otherValues: ({ dataSet }) => ({ dataSet: dataSet.slice(1) }),
    takes: 2,
  }),
  row({
    command: 'editChainSc',
    act: ({ home }) => toggleShortcut(home.macaddr, 2),
    otherValues: () => ({ chainSC: [true, null, true] }),
  }),
  row({
    command: 'editChainScAll',
    act: () => toggleShortcut(ALL_GATEWAYS, 1),
    otherValues: () => ({ chainSC: [true] }),
  }),

  row({
    command: 'editPendravelWc',
    act: (garden) => setRain(garden, { wc: true }),
    // The setting was saved for the lawn, so an answer that names the roses belongs to another
    // device.
    other: (_, { roses }) => ({ tMacaddr: roses.macaddr }),
    tells: true,
  }),
  row({
    command: 'editRainfallTH',
    act: (garden) => setRain(garden, { rainP: 12 }),
    otherValues: () => ({ rainP: 40 }),
    tells: true,
  }),
  row({
    command: 'editRsSetting',
    act: (garden) => setRain(garden, { rainP: 12, wc: true }),
    other: (_, { roses }) => ({ tMacaddr: roses.macaddr }),
    tells: true,
    // The answer about the switch ends the wait. That about the thresholds comes later, and must be complete.
    needs: ['tMacaddr', 'rainP', 'rainF', 'rPhour', 'rFhour'],
  }),
  row({
    command: 'editRUnit',
    // Both gateways start with inches, so that changing to millimetres is a real change for each.
    prepare: ({ home, orchard }) => [home, orchard].forEach((gateway) => (gateway.rUnit = 'inch')),
    act: () => changeRainUnit('mm'),
    otherValues: ({ tRain }) => ({
      rUnit: 'inch' as const,
      tRain: tRain.map((one) => ({ ...one, rainP: 1, rainF: 2 })),
    }),
    tells: true,
  }),
  row({
    command: 'editTempTH',
    // A threshold must exist first, or the null in the action would clear nothing.
    prepare: ({ lawn }) => (lawn.tlsth = 5),
    act: ({ lawn }) => setRules({ device: lawn.macaddr }, { tch: true, tchth: 30, tchp: 20, tlsth: null }),
    otherValues: () => ({ tchp: 0.5 }),
  }),
  row({
    command: 'editTempTH2',
    prepare: ({ lawn }) => (lawn.intervalMode = [intervalPlan({ name: 'Dawn' }), intervalPlan({ name: 'Dusk' })]),
    act: ({ lawn }) => setRules({ device: lawn.macaddr, plan: planHandle(lawn, 'I', 1) }, { tls: true, tlsth: 4 }),
    // The rules are set for position 1, Dusk. Position 0 would be Dawn.
    other: () => ({ planIndex: 0 }),
  }),
  row({ command: 'changeWea', act: () => changeWeatherView('P') }),
]);
