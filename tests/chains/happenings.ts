/*
 * Picks devices and plans at random and does to them what a user would, or changes the conditions
 * around the app. `anyDevice` chooses from the app's list and brings the right gateway on screen;
 * `anyPlan` builds on it, and the taps pass the result to the app's functions. The circumstances
 * work on `network`, the cloud's records and the clock instead.
 */
import { shown, shownGateway } from '@/app/garden/shown';
import { goBack } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { showPendravelDetailsView } from '@/devices/details/details';
import { isPlanMode } from '@/devices/list/work-mode';
import { modeActions } from '@/plans/modes/mode-actions';
import type { PauseLength } from '@/plans/pause/pause-length';
import { pauseAllWaterPlan, pausePlanFunc, pauseWaterPlanMain, type PauseTarget } from '@/plans/pause/pausing';
import { resumeAll } from '@/plans/pause/resuming';
import { chosenPositions, planAt } from '@/plans/rules/slot-lists';
import { planModes, type PlanMode } from '@/protocol/device-types';
import { ENDLESS_PAUSE } from '@/protocol/plans';
import type { EndDeviceRecord } from '@/protocol/records';
import { gateways } from '@/services/nexora';
import { setDeviceOnline, setGatewayOnline } from '../../cloud/simulation/contact.ts';
import { pass, tap, type Story } from './chain.ts';
import { anyOf, devicesInCloud } from './garden.ts';
import { breakLink, closeLink, connectLink, network, type Mishap } from './network.ts';
import { otherPhoneActs } from './other-phone.ts';
import { chance, pick, say } from './record.ts';

/** The user activates plans, pauses them, and has them go on. */
export const planTaps: Story['happenings'] = [
  [3, tap(activate)],
  [4, tap(pause)],
  [2, tap(resume)],
  [1, tap(resumeAllPlans)],
];

/** What the user has no hand in. */
export const circumstances: Story['happenings'] = [
  [3, otherPhoneActs],
  [5, loseCommand],
  [1, breakLink],
  [1, changeSpeed],
  [3, changeContact],
  [2, letTimePass],
];

/** A device of the list for which a tap makes sense, if there is one; its gateway is shown. */
export function anyDevice(isMeant: (device: EndDeviceRecord) => boolean = () => true): EndDeviceRecord | undefined {
  const devices = gateways.value.flatMap((gateway) => gateway.pendravel!.map((device) => ({ gateway, device })));
  const meant = devices.filter(({ device }) => isMeant(device));
  // Returns before the screen is touched, so a vain search leaves the open pages and the shown
  // gateway as they are.
  if (!meant.length) return undefined;
  const { gateway, device } = anyOf(meant);
  while (goBack());
  shown.gateway = gateway.macaddr;
  return device;
}

export interface StoredPlan {
  device: EndDeviceRecord;
  mode: PlanMode;
  index: number;
}

/** A stored plan of some device, whose page is open; those in force are worth more. */
export function anyPlan(isMeant: (plan: StoredPlan) => boolean = () => true): StoredPlan | undefined {
  const device = anyDevice();
  if (!device) return undefined;
  showPendravelDetailsView(device);
  const plans = (planModes as PlanMode[]).flatMap((mode) => {
    // Only 'T' and 'I' are counted by their lists; other modes have one place, index 0. Lawn's
    // three timer plans become T0, T1 and T2. `planAt` then sorts out places without a plan.
    const count = { T: device.timerMode.length, I: device.intervalMode.length }[mode as string] ?? 1;
    const stored = Array.from({ length: count }, (_, index) => ({ device, mode, index }));
    return stored.filter((plan) => planAt(device, mode, plan.index) && isMeant(plan));
  });
  const active = plans.filter(isInForce);
  // Plans in force get about half of the draws to themselves and take part in the rest. `activate`
  // rules them out beforehand, so it draws from all that are left.
  return pick(active.length && chance(0.5) ? active : plans);
}

/**
 * Only `currentMode` counts: a mode held in `pausedMode` puts no plan in force. In mode 'I'
 * several positions may be chosen at once.
 */
export const isInForce = ({ device, mode, index }: StoredPlan): boolean =>
  device.currentMode === mode && chosenPositions(device, mode).includes(index);

export const nameOf = ({ device, mode, index }: StoredPlan): string => `${device.name}'s plan ${mode}${index}`;

function activate(): void {
  const plan = anyPlan((one) => !isInForce(one));
  if (!plan) return;
  say(`activate ${nameOf(plan)}`);
  modeActions[plan.mode].activate(plan.device, plan.index);
}

export function pause(): void {
  const device = anyDevice(({ currentMode }) => isPlanMode(currentMode));
  if (!device) return;
  if (chance(0.3)) pauseAllWaterPlan();
  else pauseWaterPlanMain(device);
  const question = popUps.at(-1);
  if (question?.page !== 'pause-plan-modal') return;
  // The target is taken from the question itself, so text and pause fit what the app asked about,
  // one device or all.
  const target = question.props.target as PauseTarget;
  const soon: PauseLength = { own: 0.1 };
  // Two of the four choices are 0.1 hours, or 6 minutes, which `letTimePass` can outlast with 7 or
  // 10. A preset takes precedence in the text: 6 hours, not 72.
  const length = pick([soon, soon, { preset: 6, own: 72 }, { preset: ENDLESS_PAUSE, own: 72 }]);
  say(`pause ${target.all ? 'all plans' : device.name} for ${length.preset ?? length.own} hours`);
  question.close();
  pausePlanFunc(target, length);
}

function resume(): void {
  const device = anyDevice(({ pausedMode }) => !!pausedMode);
  const mode = device?.pausedMode as PlanMode;
  if (!device) return;
  say(`resume ${device.name}`);
  modeActions[mode].resume(device, chosenPositions(device, mode)[0]);
}

/** Those of the shown gateway, one after the other. */
export function resumeAllPlans(): void {
  const paused = shownGateway.value!.pendravel!.filter(({ pausedMode }) => pausedMode);
  if (!paused.length) return;
  say('resume all plans');
  network.toFollow.push(...paused.map(({ macaddr }) => `changes ${macaddr}`));
  void resumeAll();
  // `resumeAll` isn't awaited: its question has to be open as soon as the call returns, and is
  // answered here with `true`.
  popUps.at(-1)!.close(true);
}

function loseCommand(): void {
  const mishap = pick<Mishap>(['gets no answer', 'gets no answer', 'gets lost', 'is refused']);
  const position = pick([0, 0, 1]);
  say(`the next command${position ? ' but one' : ''} ${mishap}`);
  // Replaces mishaps still waiting. Position 1 gives `[undefined, mishap]`: the next command is
  // spared and the one after it is hit.
  network.mishaps = [...Array<undefined>(position), mishap];
}

function changeSpeed(): void {
  const seconds = pick([0.1, 1, 3, 8, 14]);
  say(`a message takes ${seconds} s`);
  // Drawn anew at each call, up to a fifth either way: 3 s gives 2400 to 3600 ms.
  network.delay = () => seconds * (800 + Math.random() * 400);
}

/** A device or its gateway comes into reach, or leaves it. */
function changeContact(): void {
  const at = anyOf(devicesInCloud());
  const { gateway, device } = at;
  const one = pick([gateway, device]);
  // Any status but 'Connected' counts as out of reach, so this turns the present state around.
  const isOnline = one.status !== 'Connected';
  say(`${one.name} ${isOnline ? 'comes into' : 'goes out of'} reach`);
  if (one === gateway) setGatewayOnline(at, isOnline);
  else setDeviceOnline(at, device, isOnline);
}

async function letTimePass(): Promise<void> {
  const minutes = pick([3, 7, 10]);
  say(`${minutes} minutes pass`);
  await pass(minutes * 60);
}

/**
 * The link stays closed until `pass` is done, and only then is it set up again. `pass` takes
 * seconds: 5 minutes are 300.
 */
export async function letPhoneSleep(): Promise<void> {
  const minutes = pick([1, 5, 10]);
  say(`the phone sleeps for ${minutes} minutes`);
  closeLink();
  await pass(minutes * 60);
  connectLink();
}
