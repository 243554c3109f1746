import { it, vi } from 'vitest';
import { shown, shownGateway } from '@/app/garden/shown';
import { popUps } from '@/app/screen/pop-ups';
import { isInstantOn } from '@/devices/list/work-mode';
import { ecoPause } from '@/devices/live/eco-pause';
import { isGuessed } from '@/devices/live/guessed-runs';
import { manualModeCount } from '@/devices/live/instant-runs';
import { liveRun, runKind, type RunKind } from '@/devices/live/live-run';
import type { EndDeviceRecord } from '@/protocol/records';
import { gatewayTime } from '@/services/gateway-clock';
import { gateways } from '@/services/nexora';
import { batchRows, chooseBatchPlan, openPnforChainWater } from '@/watering/batch/batch-page';
import { ALL_GATEWAYS, gatewaysIn, hasShortcut } from '@/watering/batch/batch-plans';
import { startChainShortCut, stopChainShortCut } from '@/watering/batch/batch-shortcuts';
import { startChain } from '@/watering/batch/batch-start';
import { stopChain } from '@/watering/batch/batch-stop';
import { activateInstantWatering, changeInstantSwitch, turnOffManualWater } from '@/watering/instant/instant-switch';
import { manualTimer } from '@/watering/instant/manual-timer';
import type { Piece } from '../../cloud/simulation/pieces.ts';
import { keepPlans } from '../../cloud/simulation/simulation.ts';
import { startWatering, wateringOf } from '../../cloud/simulation/watering.ts';
import { pass, patience, playChains, tap } from './chain.ts';
import { anyOf, devicesInCloud, garden } from './garden.ts';
import { anyDevice, circumstances, letPhoneSleep, pause, planTaps } from './happenings.ts';
import { network } from './network.ts';
import { chance, pick, say } from './record.ts';

vi.mock('@/services/socket', () => import('./network.ts'));

it('shows on every card what the valve does, and ends what it is told to end', patience, () =>
  playChains({
    happenings: [
      [8, tap(turnOn)],
      [4, waterInPause],
      [8, tap(turnOff)],
      [3, tap(startBatch)],
      [3, tap(stopBatch)],
      [4, tap(useShortcut)],
      [3, pressButton],
      [1, tap(endButtonRun)],
      ...planTaps,
      ...circumstances,
      [1, letPhoneSleep],
    ],
    length: 30,
    waits: [0.05, 0.5, 2, 12, 25, 70, 200],
    begin() {
      ended = [];
      keepPlans(garden.world);
    },
    reads({ props }) {
      // The user knows that something didn't get through.
      if (props.tone === 'error') ended = [];
    },
    faults: () => [
      ...ended.flatMap(faultOfEnd),
      ...gateways.value.flatMap(({ pendravel }) => pendravel!.flatMap(cardFaults)),
    ],
  }),
);

/** What the dialog may hold. */
const amounts = {
  'for an hour': { duration: '60' },
  'for 25 minutes': { duration: '25' },
  'in pulses': { duration: '5', eco: { status: true, on: { minutes: 1 }, off: { minutes: 1 } } },
  'in two runs': { multi: true, multiInst: [2, 5].map((dur) => ({ name: '', dur, off: 3 })) },
  'by volume': { wType: 'v', volExp: 20, fsDur: 15 },
} as const;

/** The user pauses a plan, and waters by hand instead. */
async function waterInPause(): Promise<void> {
  await tap(pause)();
  await pass(2);
  await tap(() => turnOn(({ pausedMode }) => !!pausedMode))();
}

function turnOn(isMeant?: (device: EndDeviceRecord) => boolean): void {
  const device = anyDevice(isMeant);
  if (!device) return;
  changeInstantSwitch(shownGateway.value!, device, 'on');
  const dialog = popUps.at(-1);
  if (dialog?.page !== 'show-instant-mode') return;
  const amount = pick(Object.keys(amounts) as (keyof typeof amounts)[]);
  manualTimer.eco.status = false;
  Object.assign(manualTimer, { wType: 'd', multi: false }, structuredClone(amounts[amount]));
  say(`ON: ${device.name} ${amount}`);
  activateInstantWatering();
  dialog.close();
}

function turnOff(): void {
  const device = anyDevice((one) => isInstantOn(one) || !!runKind(one));
  if (!device) return;
  say(`OFF: ${device.name}`);
  expectEnd('OFF', [device.macaddr]);
  changeInstantSwitch(shownGateway.value!, device, 'off');
}

function pressButton(): void {
  const at = anyOf(devicesInCloud());
  if (wateringOf(at.device).run) return;
  say(`somebody presses the button of ${at.device.name}`);
  startWatering(at, [{ seconds: 15 * 60, openEnded: true }], 'button');
}

function endButtonRun(): void {
  const device = anyDevice((one) => runKind(one) === 'openEnded');
  if (!device) return;
  say(`end what the button of ${device.name} has started`);
  expectEnd('OFF', [device.macaddr], 'button');
  turnOffManualWater(shownGateway.value!, device);
}

function startBatch(): void {
  openBatch();
  for (const row of batchRows.value) {
    const isFirst = !batchRows.value.slice(0, batchRows.value.indexOf(row)).some(({ use }) => use);
    Object.assign(row, { use: chance(0.7), start: pick(isFirst ? ['0', '1'] : ['0', '1', '2']), delay: 2 });
    row.time.minutes = pick([1, 4, 15]);
    Object.assign(row.eco, { status: chance(0.3), on: { minutes: 1 }, off: { minutes: 1 } });
  }
  const devices = batchDevices();
  say(`start a batch: ${namesOf(devices)}`);
  expectStarts(devices);
  startChain();
}

function stopBatch(): void {
  openBatch();
  const devices = batchDevices();
  say(`stop a batch: ${namesOf(devices)}`);
  expectStop(devices);
  stopChain();
}

function openBatch(): void {
  openPnforChainWater(pick([ALL_GATEWAYS, ...gateways.value.map(({ macaddr }) => macaddr)]));
  chooseBatchPlan(pick([0, 1]));
}

const batchDevices = (): string[] => batchRows.value.filter(({ use }) => use).map(({ device }) => device);

/** A batch that stands on the device list. */
function useShortcut(): void {
  const scope = pick([ALL_GATEWAYS, shown.gateway]);
  if (!hasShortcut(scope, 0)) return;
  const devices = gatewaysIn(scope)
    .flatMap(({ pendravel }) => pendravel!)
    .filter(({ chainMode }) => chainMode?.[0]?.use)
    .map(({ macaddr }) => macaddr);
  const isStart = chance(0.5);
  say(`${isStart ? 'start' : 'stop'} a batch on the list: ${namesOf(devices)}`);
  if (isStart) {
    expectStarts(devices);
    startChainShortCut(scope, 0);
  } else {
    expectStop(devices);
    stopChainShortCut(scope, 0);
  }
}

const namesOf = (ids: string[]): string =>
  devicesInCloud()
    .flatMap(({ device }) => (ids.includes(device.macaddr) ? device.name : []))
    .join(', ');

const expectStarts = (devices: string[]): void => void network.toFollow.push(...devices.map((id) => `starts ${id}`));

function expectStop(devices: string[]): void {
  const starts = devices.map((id) => `starts ${id}`);
  network.toFollow = network.toFollow.filter((one) => !starts.includes(one));
  network.toFollow.push(...devices.map((id) => `changes ${id}`));
  expectEnd('Stop', devices);
}

/** What the user has ended: a run, or the order of one that is still to begin. */
let ended: { button: string; device: EndDeviceRecord; watering: object }[] = [];

function expectEnd(button: string, ids: string[], by = 'app'): void {
  for (const { device } of devicesInCloud()) {
    const { run, order } = wateringOf(device);
    if (!ids.includes(device.macaddr)) continue;
    if (run?.by === by) ended.push({ button, device, watering: run });
    if (order && by === 'app') ended.push({ button, device, watering: order });
  }
}

/** A newer order explains why the run goes on until then. */
function faultOfEnd({ button, device, watering }: (typeof ended)[number]): string[] {
  const { run, order } = wateringOf(device);
  const goesOn = watering === (order ?? run);
  return goesOn ? [`"${button}" leaves the water running: ${device.name}`] : [];
}

/** Where the card of a device says something else than its valve does. */
function cardFaults(card: EndDeviceRecord): string[] {
  const { gateway, device } = devicesInCloud().find((at) => at.device.macaddr === card.macaddr)!;
  const { run, order } = wateringOf(device);
  const isInReach = gateway.status === 'Connected' && device.status === 'Connected';
  const facts: [what: string, shown: unknown, real: unknown][] = [
    ['water', runKind(card), isInReach && run?.opened !== undefined ? kindOf(run.pieces[0]) : undefined],
  ];
  if (isInReach && runKind(card) && run?.opened !== undefined) {
    const { minutes, seconds } = liveRun(card)!;
    const watered = Math.round((Date.now() - run.opened) / 1000);
    const shown = minutes * 60 + seconds;
    facts.push(['seconds', shown, Math.abs(shown - watered) > 4 ? watered : shown]);
    facts.push(['end of the water', isGuessed(card), false]);
  }
  if (isInReach) {
    const pause = ecoPause(card);
    const isPausing = !!run && run.opened === undefined && !!device.ecoW;
    // At 0 it waits for the report of the next pulse.
    if (pause !== 0) facts.push(['pause between pulses', pause !== undefined, isPausing]);
    if (card.currentMode === 'M') facts.push(['instant watering', isInstantOn(card), run?.by === 'app' || !!order]);
    const isCountingDown = manualModeCount(card, gatewayTime(gateway)) !== undefined;
    if (isCountingDown) facts.push(['countdown', true, !!order]);
  }
  return facts
    .filter(([, shown, real]) => shown !== real)
    .map(
      ([what, shown, real]) =>
        `a card is wrong about the ${what}: ${device.name}, ${String(shown)} in place of ${String(real)}`,
    );
}

const kindOf = ({ volume, openEnded }: Piece): RunKind => (volume ? 'volume' : openEnded ? 'openEnded' : 'timed');
