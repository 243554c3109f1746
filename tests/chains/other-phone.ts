/*
 * Picks a random device from the cloud, works out which acts its present state permits, and sends
 * the commands of one such act straight to the cloud, past the app's own link. The app under test
 * learns of the act only through the events that the cloud sends back, so the step ends by waiting
 * until these have arrived. Commands that the app sent before then count as asked for, since they
 * couldn't take the act into account.
 */
import { extractGVer } from '@/app/garden/capabilities';
import { overlayText } from '@/app/screen/overlay';
import { isInstantOn, isPlanMode } from '@/devices/list/work-mode';
import type { Command, Commands } from '@/protocol/commands';
import { gVerPAUSE } from '@/protocol/limits';
import { PAUSED_PLANS } from '@/protocol/plans';
import type { DeviceAt } from '../../cloud/find.ts';
import { slot } from '../../cloud/records.ts';
import { partsOf } from '../../cloud/simulation/gateway-time.ts';
import { pass } from './chain.ts';
import { anyOf, devicesInCloud, garden, newPhone } from './garden.ts';
import { network, untilHeard } from './network.ts';
import { pick, say } from './record.ts';

/**
 * Ties each command to its own payload: a pair with another command's payload doesn't compile.
 */
type Order = { [C in Command]: [command: C, payload: Commands[C]] }[Command];

/** Another phone of the owner, which has the newest records, does one thing with a device. */
export async function otherPhoneActs(): Promise<void> {
  // Two phones that ask for different things in the same moment are nobody's fault.
  if (overlayText.value !== undefined) return;
  const at = anyOf(devicesInCloud());
  if (at.gateway.status !== 'Connected' || at.device.status !== 'Connected') return;
  const [what, ...orders] = pick(possibleActs(at));
  say(`another phone ${what} ${at.device.name}`);
  const phone = newPhone();
  for (const [command, payload] of orders) phone.send(command, payload);
  // Must come after the sending, because the cloud's answers push the arrival time back. The link
  // compares this moment with the time at which the app sent a command.
  network.informedAt = Date.now() + untilHeard();
  // The wait is in milliseconds, but pass counts seconds.
  await pass(untilHeard() / 1000);
}

function possibleActs({ world, gateway, device }: DeviceAt): [what: string, ...Order[]][] {
  const { currentMode, pausedMode, timerMode, timerIndex, intervalMode } = device;
  const key = { gId: gateway._id, tId: device.macaddr };
  const address = { gMacaddr: gateway.macaddr, tMacaddr: device.macaddr };
  const who = { userId: garden.owner._id, userList: '' };
  const eco = { eco: false, ecoOn: 1, ecoOff: 1, ecoOnS: 0, ecoOffS: 0 };
  const instant = { ...key, ...eco, doBackSwitch: true, susFlag: false, wType: 'd' } as const;
  const weekly = (index: number): Order => ['activateTimerMode', { ...key, timerIndex: index, volU: 'L' }];
  const interval = (planIndex: number): Order => [
    'activateIntervalMode',
    { ...key, planIndex, Y: 2026, X: 6, Z: 12, updateIntervalFlag: false, delFlag: false, volU: 'L' },
  ];

  // The first two acts need no condition, so there is something to pick even for a device without
  // plans.
  const acts: [string, ...Order[]][] = [
    ['waters', ['activateManualMode', { ...instant, action: true, duration: 3 }]],
    ['has a batch water', ['activateManualMode', { ...instant, ...in5Minutes(), action: true, duration: 4 }]],
    ...timerMode.map((_, index): [string, Order] => ['activates a weekly plan of', weekly(index)]),
    ...intervalMode.map((_, index): [string, Order] => ['activates an interval plan of', interval(index)]),
  ];
  if (isInstantOn(device)) acts.push(['stops', ['activateManualMode', { ...instant, action: false, duration: 0 }]]);
  if (pausedMode === 'I') acts.push(['resumes', interval(PAUSED_PLANS)]);
  if (pausedMode === 'O') acts.push(['resumes', ['activateOddEvenMode', { ...key, volU: 'L' }]]);
  if (isPlanMode(currentMode) && extractGVer(gateway.gVer) >= gVerPAUSE) {
    const length = { pauseDur: 0.1, selfPauseDur: 0.1, pdType: 1 } as const;
    // Found by identity, so the device must be the very object in the gateway's list; a copy would
    // give -1.
    const place = { tIndex: gateway.pendravel!.indexOf(device), allPn: false, st: [] };
    acts.push(['pauses', ['pausePlan', { ...key, ...length, ...place, mqId: pick(['12-soon', '34-soon']), ...who }]]);
  }
  if (currentMode === 'T') {
    // Only Monday is replaced, the other days stay as they are. The edited plan is then activated
    // by a second order, which has to follow the edit.
    const timerSlots = { ...timerMode[timerIndex], Mo: [slot(8, 15, 3)] };
    const target = { ...address, operation: 'edit', timerIndex, timerSlots, timerName: timerSlots.name } as const;
    acts.push([
      'changes the plan of',
      ['addOrEditTimer', { ...target, ...who, volU: 'L', wpVerFlag: 0 }],
      weekly(timerIndex),
    ]);
    acts.push(['stops the plan of', ['deactTimer', { ...address, ...who }]]);
  }
  // Plan 0 goes, so the later ones move down: with plan 2 in force, the new index is 1. With plan
  // 0 in force it would be -1.
  if (currentMode === 'T' && timerIndex > 0) {
    const moved = { index: 0, newTimerIndex: timerIndex - 1, flag: false, prevModeFlag: false };
    acts.push(['deletes the first plan of', ['removeTimer', { ...address, ...moved, ...who }]]);
  }
  return acts;

  function in5Minutes() {
    return partsOf(gateway, world.clock.now() + 5 * 60_000);
  }
}
