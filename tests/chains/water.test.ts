import { it, vi } from 'vitest';
import { shownGateway } from '@/app/garden/shown';
import { isInstantOn } from '@/devices/list/work-mode';
import { ecoPause } from '@/devices/live/eco-pause';
import { isGuessed } from '@/devices/live/guessed-runs';
import { minutesToStart } from '@/devices/live/instant-runs';
import { liveRun, runKind, type RunKind } from '@/devices/live/live-run';
import type { EndDeviceRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import { gatewayTime } from '@/services/gateway-clock';
import { stopButtonWatering } from '@/watering/instant/instant-switch';
import type { Piece } from '../../cloud/simulation/pieces.ts';
import { keepPlans } from '../../cloud/simulation/simulation.ts';
import { startWatering, wateringOf } from '../../cloud/simulation/watering.ts';
import { pass, patience, playChains, tap } from './chain.ts';
import { gardenChanges, otherPhoneChanges, viewFaults } from './garden-changes.ts';
import { anyOf, devicesInCloud, garden } from './garden.ts';
import { anyDevice, circumstances, letPhoneSleep, pause, planTaps } from './happenings.ts';
import { otherPhoneActs } from './other-phone.ts';
import { pick, say } from './record.ts';
import {
  endAll,
  endFaults,
  expectEnd,
  forgetEnds,
  startBatch,
  stopBatch,
  turnOff,
  turnOn,
  useShortcut,
} from './watering-taps.ts';

vi.mock('@/services/socket', () => import('./network.ts'));
vi.mock('@/app/link/once-known', () => import('./once-known.ts'));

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
      ...gardenChanges,
      ...circumstances,
      [1, letPhoneSleep],
    ],
    length: 30,
    waits: [0.05, 0.5, 2, 12, 25, 70, 200],
    begin() {
      forgetEnds();
      keepPlans(garden.world);
    },
    meanwhile: () => pick([otherPhoneActs, otherPhoneChanges])(),
    reads({ props }) {
      if (props.tone === 'error') forgetEnds();
    },
    finish: endAll,
    faults: () => [
      ...endFaults(),
      ...viewFaults(),
      ...gateways.value.flatMap(({ pendravel }) => pendravel!.flatMap(cardFaults)),
    ],
  }),
);

/** The user pauses a plan, and waters by hand instead. */
async function waterInPause(): Promise<void> {
  await tap(pause)();
  await pass(2);
  await tap(() => turnOn(({ pausedMode }) => !!pausedMode))();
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
  stopButtonWatering(shownGateway.value!, device);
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
    // At 0 the card waits for the report of the next pulse.
    if (pause !== 0) facts.push(['pause between pulses', pause !== undefined, isPausing]);
    if (card.currentMode === 'M') facts.push(['instant watering', isInstantOn(card), run?.by === 'app' || !!order]);
    const isCountingDown = minutesToStart(card, gatewayTime(gateway)) !== undefined;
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
