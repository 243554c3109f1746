/*
 * Plays chains of random plan changes, made by the user in the app and by other phones, over the
 * simulated network, and looks for faults in what the app shows. The user's steps go through the
 * app's real editor and mode actions, and each gives up quietly when no plan fits or the draft
 * can't be saved. At the end of a chain all devices are brought back into reach and pauses are
 * ended, so that the gateways can catch up.
 */
import { it, vi } from 'vitest';
import { shown } from '@/app/garden/shown';
import { shownPanel } from '@/app/screen/panels';
import { adjustLimits, setOffset } from '@/plans/adjust/adjust-duration';
import { saveAdjustment } from '@/plans/adjust/adjust-save';
import { canSave, draft, openEditor } from '@/plans/editor/draft';
import { addSlot, clearSlots } from '@/plans/editor/draft-slots';
import { savePlan } from '@/plans/editor/save-plan';
import { modeActions } from '@/plans/modes/mode-actions';
import { listKeys } from '@/plans/rules/slot-lists';
import { gateways } from '@/services/account';
import { Lan } from '@/services/texts';
import { setDeviceOnline, setGatewayOnline } from '../../cloud/simulation/contact.ts';
import { asUser, pass, patience, playChains, tap } from './chain.ts';
import { gardenChanges, otherPhoneChanges, viewFaults } from './garden-changes.ts';
import { devicesInCloud } from './garden.ts';
import { isDateless } from './gateway-plans.ts';
import { anyPlan, circumstances, isInForce, nameOf, planTaps, resumeAll } from './happenings.ts';
import { network } from './network.ts';
import { otherPhoneActs } from './other-phone.ts';
import { below, chance, pick, record, say } from './record.ts';

vi.mock('@/services/socket', () => import('./network.ts'));
vi.mock('@/app/link/once-known', () => import('./once-known.ts'));

it('leaves every gateway with the plan that its card shows', patience, () =>
  playChains({
    happenings: [
      [5, tap(save)],
      [8, saveInVain],
      [5, tap(saveAgain)],
      [3, tap(deactivate)],
      [3, tap(remove)],
      [1, tap(adjust)],
      ...planTaps,
      ...gardenChanges,
      ...circumstances,
    ],
    length: 30,
    waits: [0.05, 0.05, 0.5, 0.5, 2, 10.05, 25],
    // Picks anew at each call, so both kinds of acts can occur within one chain.
    meanwhile: () => pick([otherPhoneActs, otherPhoneChanges])(),
    reads({ props }) {
      // The warning is justified as soon as one device in the cloud has such a plan, whichever
      // device it was shown for.
      const isWarning = String(props.text).includes(Lan.intervalPlanErr3);
      const isTrue = devicesInCloud().some(({ device }) => isDateless(device));
      if (isWarning && !isTrue) record.faults.push('a sound interval plan is called faulty');
    },
    settle: endPauses,
    faults: viewFaults,
  }),
);

function save(): void {
  const plan = anyPlan();
  if (!plan) return;
  // About one save in five makes a new plan; without an index the editor has no existing plan to
  // open.
  const isNew = chance(0.2);
  openEditor(plan.mode, isNew ? undefined : plan.index);
  if (!draft.value) return;
  fillDraft();
  if (!canSave.value) return;
  say(`save ${isNew ? `a new plan ${plan.mode} of ${plan.device.name}` : nameOf(plan)}`);
  savePlan();
}

/** No answer comes, so that the device list is fetched anew; it takes its time, while the user goes on. */
async function saveInVain(): Promise<void> {
  // Both are set before the tap, as the save may send at once. The delay, from 300 to 2300 ms,
  // outlasts this step. The mishap waits for the next command that isn't one of the unnoticed
  // ones, even if this save sends nothing.
  network.delay = () => 300 + Math.random() * 2000;
  network.mishaps = ['gets no answer'];
  await tap(save)();
  await pass(10);
}

/** One other watering, at any time of the day. */
function fillDraft(): void {
  const { entry, mode } = draft.value!;
  clearSlots();
  // Changes the draft's entry in place, and before addSlot, which takes no arguments and so has to
  // find the values there.
  Object.assign(entry, { list: pick(listKeys[mode]), start: { hour: below(23), min: below(60) } });
  entry.time.minutes = 1 + below(59);
  // Only a plan that already has a date gets another one.
  if (entry.date) entry.date = { Y: 2026, X: 6, Z: 11 + below(9) };
  addSlot();
}

function saveAgain(): void {
  // A draft alone isn't enough: an editor must be on screen. With no panel shown, the optional
  // call gives undefined, and nothing is saved.
  if (!draft.value || !canSave.value || !shownPanel.value?.endsWith('Editor')) return;
  say('save what is still in the editor');
  savePlan();
}

function deactivate(): void {
  const plan = anyPlan(isInForce);
  if (!plan) return;
  say(`deactivate ${nameOf(plan)}`);
  modeActions[plan.mode].deactivate!(plan.device, plan.index);
}

function remove(): void {
  const plan = anyPlan();
  if (!plan) return;
  say(`delete ${nameOf(plan)}`);
  modeActions[plan.mode].remove(plan.device, plan.index);
}

function adjust(): void {
  const plan = anyPlan(isInForce);
  if (!plan) return;
  modeActions[plan.mode].adjust(plan.device, plan.index);
  // Read only once the adjustment has been opened for this plan. With limits of -2.5 and 4.5 the
  // offset is -2 plus below(7): rounding up keeps the start within the lower limit.
  const { floor, ceil } = adjustLimits.value;
  setOffset(Math.ceil(floor) + below(ceil - floor));
  say(`adjust ${nameOf(plan)}`);
  saveAdjustment();
}

/** Brings all devices into reach, and ends all pauses: only then every gateway gets its changed plans. */
async function endPauses(): Promise<void> {
  for (const at of devicesInCloud()) {
    if (at.gateway.status !== 'Connected') setGatewayOnline(at, true);
    if (at.device.status !== 'Connected') setDeviceOnline(at, at.device, true);
  }
  // Eight minutes, as pass counts seconds.
  await pass(8 * 60);
  for (const { macaddr } of gateways.value) {
    // resumeAll gets no gateway as an argument, so each one is put on show first, and has five
    // seconds before the next takes its place.
    shown.gateway = macaddr;
    await asUser(resumeAll);
    await pass(5);
  }
}
