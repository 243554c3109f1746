import { it, vi } from 'vitest';
import { shownDevices, shownGateway } from '@/app/garden/shown';
import { removeDevice } from '@/devices/inventory/remove-device';
import { devicesInView } from '@/devices/list/hidden-devices';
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
import { anyOf, devicesInCloud, garden, newPhone } from './garden.ts';
import { anyDevice, circumstances, letPhoneSleep, pause, planTaps } from './happenings.ts';
import { say } from './record.ts';
import {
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
      [2, hideOrShow],
      [1, tap(removeWatering)],
      ...planTaps,
      ...circumstances,
      [1, letPhoneSleep],
    ],
    length: 30,
    waits: [0.05, 0.5, 2, 12, 25, 70, 200],
    begin() {
      forgetEnds();
      keepPlans(garden.world);
    },
    reads({ props }) {
      if (props.tone === 'error') forgetEnds();
    },
    faults: () => [
      ...endFaults(),
      ...gateways.value.flatMap(({ pendravel }) => pendravel!.flatMap(cardFaults)),
      ...missingCards(),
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

/** Another phone hides a device, or shows it again, whatever the device does. */
function hideOrShow(): void {
  const { gateway, device } = anyOf(devicesInCloud());
  say(`another phone ${device.hide ? 'shows' : 'hides'} ${device.name}`);
  newPhone().send('hideDevice', {
    gMacaddr: gateway.macaddr,
    tMacaddr: device.macaddr,
    field: 'hide',
    value: !device.hide,
    gIndex: garden.owner.nexora.indexOf(gateway),
    tIndex: gateway.pendravel!.indexOf(device),
    userId: garden.owner._id,
    userList: '',
  });
}

/** The user removes a device that he sees watering. */
function removeWatering(): void {
  const device = anyDevice((one) => !!runKind(one));
  if (!device || devicesInCloud().length < 4) return;
  say(`remove ${device.name}`);
  void removeDevice(shownGateway.value!, device);
}

/** Devices that water, and that nobody can find to stop them. */
const missingCards = (): string[] =>
  shownDevices.value
    .filter((device) => runKind(device) && !devicesInView.value.includes(device))
    .map(({ name }) => `a device that waters has no card: ${name}`);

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
