import { it, vi } from 'vitest';
import { presentWith, type PopUp } from '@/app/screen/pop-ups';
import { Lan } from '@/services/texts';
import { phonesOf } from '../../cloud/server/phones.ts';
import { keepPlans } from '../../cloud/simulation/simulation.ts';
import { pass, patience, playChains, tap } from './chain.ts';
import { garden } from './garden.ts';
import { changeSpeed, planTaps } from './happenings.ts';
import { calmLine, connection, line, noteChange, renewLine, steadySince } from './line.ts';
import { network } from './network.ts';
import { otherPhoneActs } from './other-phone.ts';
import { phone, renewPhone, sleep, useNetwork } from './phone.ts';
import { chance, pick, record, say } from './record.ts';
import { doneAt, forgiveLosses, linked, lossFaults, renewSocket } from './watched-socket.ts';
import { endFaults, forgetEnds, startBatch, stopBatch, turnOff, turnOn, useShortcut } from './watering-taps.ts';

vi.mock('@/services/socket', () => import('./watched-socket.ts'));
vi.mock('@/phone/network', () => import('./phone.ts'));
vi.mock('@/phone/app', async (original) => ({
  ...(await original<object>()),
  onResume: (await import('./phone.ts')).onResume,
}));

it('brings every order to the cloud in time, or tells that it failed', patience, () =>
  playChains({
    happenings: [
      [8, tap(turnOn)],
      [8, tap(turnOff)],
      [3, tap(startBatch)],
      [3, tap(stopBatch)],
      [4, tap(useShortcut)],
      ...planTaps,
      [3, otherPhoneActs],
      [3, slowDown],
      [3, loseMessages],
      [1, delayLists],
      [3, dieSilently],
      [2, leaveServer],
      [2, overloadServer],
      [3, changeNetwork],
      [8, pocketPhone],
    ],
    length: 15,
    waits: [0.05, 0.5, 0.5, 2, 6, 15, 30],
    async begin() {
      presentWith(readPopUp);
      forgetEnds();
      keepPlans(garden.world);
      renewPhone();
      renewLine();
      await renewSocket();
    },
    settle() {
      calmLine();
      if (phone.network === 'none') useNetwork('wifi');
    },
    faults: () => [...endFaults(), ...lossFaults(), ...restFaults()],
  }),
);

function readPopUp({ props }: PopUp) {
  if (props.text === Lan.timeout || props.text === Lan.appOffline) {
    say('the user is told that it failed');
    // The link may have answered just before it died: the app trusts it for five seconds after that.
    const wasWell = Math.max(steadySince(), line.lateUntil) + 5000 < network.tappedAt && !wasListLate();
    if (wasWell) record.faults.push('a failure is told, and nothing was in the way');
  }
  if (props.tone === 'error') {
    forgetEnds();
    forgiveLosses();
  }
  return () => {};
}

/** While a device list is under way, or has just failed to come, the app can't tell a dead link from a slow one. */
const wasListLate = (): boolean =>
  line.listRequests.some((at) => at < network.tappedAt && at > network.tappedAt - 20_000);

function slowDown(): void {
  noteChange();
  changeSpeed([0.05, 0.6, 1.5, 2]);
}

function loseMessages(): void {
  const ways = pick([['up'], ['down'], ['up', 'down']] as const);
  const seconds = pick([2, 8, 20]);
  say(`for ${seconds} s messages ${ways.join(' and ')} get lost`);
  for (const way of ways) line.lossy[way] = Date.now() + seconds * 1000;
}

function delayLists(): void {
  const seconds = pick([0, 4, 9, 14]);
  say(`a device list takes ${seconds} s more`);
  noteChange();
  line.listDelay = seconds * 1000;
}

function dieSilently(): void {
  say('the connection dies, and nobody knows');
  connection?.die();
}

function leaveServer(): void {
  const seconds = pick([0, 0, 3, 10, 25]);
  say(`the server closes the connection, and is away for ${seconds} s`);
  line.awayUntil = Date.now() + seconds * 1000;
  connection?.hangUp();
}

function overloadServer(): void {
  const seconds = pick([3, 10, 40]);
  line.isSilent = chance(0.5);
  say(`the server ends the connection, and ${line.isSilent ? 'greets' : 'takes'} nobody for ${seconds} s`);
  line.busyUntil = Date.now() + seconds * 1000;
  connection?.hangUp(chance(0.5));
}

function changeNetwork(): void {
  const kind = pick((['wifi', 'cellular', 'none'] as const).filter((one) => one !== phone.network));
  const isTold = chance(0.5);
  say(`the phone's network: ${kind}${isTold ? ', and the connection closes' : ''}`);
  noteChange();
  connection?.die();
  if (isTold) connection?.tellClosed();
  useNetwork(kind);
}

/** The user puts the phone away, often as soon as something is ordered. */
async function pocketPhone(): Promise<void> {
  if (chance(0.5)) await tap(pick([turnOn, turnOff, startBatch, stopBatch, useShortcut]))();
  const [awake, asleep] = [pick([0.05, 0.05, 1, 5]), pick([10, 50, 50, 3600])];
  say(`the phone goes into the pocket, and sleeps after ${awake} s for ${asleep} s`);
  await pass(awake);
  if (chance(0.5)) connection?.die();
  // An order that isn't through yet may time out while the phone sleeps: no fault of the app.
  if (doneAt < network.tappedAt) noteChange(Date.now() + asleep * 1000);
  sleep(asleep);
  say('the phone is looked at again');
}

/** What is wrong with the link although all is well, and nobody does anything. */
function restFaults(): string[] {
  const sessions = phonesOf(garden.owner).length;
  // Only the last half minute counts: before that, the app may still have been busy with what went wrong.
  const efforts = line.efforts.filter((at) => Date.now() - at < 30_000).length;
  return [
    ...(linked.value ? [] : ['the link stays down']),
    ...(sessions === 1 ? [] : [`the cloud has more or less than one session: ${sessions}`]),
    ...(efforts < 4 ? [] : [`the link finds no rest: ${efforts} connections, questions and lists in half a minute`]),
  ];
}
