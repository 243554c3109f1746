/*
 * Checks which incoming message may end the wait for a sent command, and what the app then stores,
 * shows or sends next. A test sends a row into a simulated line, then holds back, reorders or
 * alters the messages in line.toApp and line.toCloud before delivering them. The outcome is read
 * from isAwaited, the pop-up texts, the open panel and the device records. Because many cases turn
 * on which message comes first, the order of splice, push, fetchTree and deliver is part of what
 * is tested.
 */
import { describe, expect, it } from 'vitest';
import { answer, texts, titles } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { sentCommands } from '@fixtures/socket';
import { wait } from '@fixtures/time';
import { advancedFlowDraft, openAdvancedFlow, saveAdvancedFlow } from '@/alarms/flow/advanced-flow';
import { editValvePulse } from '@/alarms/valves/valve-settings';
import { isAwaited, sendSocketCmd } from '@/app/link/commands';
import { fetchTree } from '@/app/link/link';
import { userList } from '@/app/link/user-fields';
import { openPanel, shownPanel } from '@/app/screen/panels';
import { changeSkippedPorts } from '@/devices/details/device-parameters';
import { rainSettings, saveRainSettings } from '@/history/weather/rain-skip';
import { changePushSwitch } from '@/options/notification-switches';
import { openAdjuster, setOffset } from '@/plans/adjust/adjust-duration';
import { saveAdjustment } from '@/plans/adjust/adjust-save';
import { draft, openEditor } from '@/plans/editor/draft';
import { addSlot } from '@/plans/editor/draft-slots';
import { savePlan } from '@/plans/editor/save-plan';
import { modeActions } from '@/plans/modes/mode-actions';
import { planAt } from '@/plans/rules/slot-lists';
import type { Command } from '@/protocol/commands';
import type { PlanMode } from '@/protocol/device-types';
import type { ServerEvent } from '@/protocol/events';
import { account, gateways, user } from '@/services/account';
import { session } from '@/services/session';
import { Lan, words } from '@/services/texts';
import { intervalPlan, monthPlan, oddEvenPlan, sevenDayPlan, slot } from '../../cloud/records.ts';
import type { Message } from './line.ts';
import { row, send, type Garden } from './table.ts';

/**
 * Looks the lawn up anew at each call, since a fetched list may have put another object in place
 * of the one the garden holds.
 */
const lawnNow = () => gateways.value[0].pendravel![0];

/** Changes the answers of one name on their way. */
const changing =
  (name: string, change: (fields: Message[1]) => object) =>
  ([event, fields]: Message): Message => [event, event === name ? { ...fields, ...change(fields) } : fields];

/**
 * Shared by the tests that need just some pending command. It sets the value 2, which a later test
 * looks for in the valve's ltsp.
 */
const setParameter = row({ command: 'editPnp', act: ({ home, valve }) => changeSkippedPorts(home, valve, 2) });

// Only one identifier of the answer is replaced, the gateway's or the outlet's, so a single
// mismatch has to be enough to reject it.
describe.each([
  ['gateway', ({ orchard }: Garden) => ({ gMacaddr: orchard.macaddr })],
  ['outlet', ({ home }: Garden) => ({ tMacaddr: home.pendravel![3].macaddr })],
])('an answer about another %s', (_, elsewhere) => {
  // A failure from elsewhere counts as little as a success: the command stays awaited and no
  // pop-up appears.
  it.each(['Succeed', 'dbError'])('ends no wait with "%s"', async (result) => {
    const { line, garden } = await send(setParameter);
    await line.deliver(
      4,
      changing('editPnp-res', () => ({ ...elsewhere(garden), result })),
    );
    expect([isAwaited('editPnp'), titles()]).toEqual([true, []]);
  });
});

describe('with the second of two plans in force', () => {
  const day = { Y: 2026, X: 5, Z: 30 };
  // Position 1 is in force in two ways: through timerIndex for the weekly timers, and through the
  // act flag for the interval plans. That flag is true only for index 1 and only in mode I. The
  // plans there start at 9 and 10 o'clock, so the two can be told apart.
  const following =
    (currentMode: PlanMode) =>
    ({ lawn }: Garden) =>
      Object.assign(lawn, {
        currentMode,
        timerIndex: 1,
        timerMode: [9, 10].map((hour) => ({ ...sevenDayPlan({ name: 'Beds', Mo: [slot(hour, 0, 10)] }), _id: 'old' })),
        intervalMode: [9, 10].map((hour, index) =>
          intervalPlan({ name: '', slot: [slot(hour, 0, 10)], act: currentMode === 'I' && !!index, ...day }),
        ),
        oddEvenMode: [{ ...oddEvenPlan({ slot: [slot(9, 0, 10)] }), _id: 'old' }],
        monthMode: [monthPlan({ Jan: [slot(9, 0, 10)] })],
        delayMode: [{ ...day, X: 7, ...slot(9, 0, 10), e: false }],
      });

  // Leaving out the index opens a new plan. The entry, 20:00 for 7 minutes, must be in the draft
  // before addSlot takes it up, and the slot must be there before savePlan sends it.
  const edit = (command: Command, mode: PlanMode, index?: number) =>
    send(
      row({
        command,
        prepare: following(mode),
        act() {
          openPanel('device');
          openEditor(mode, index);
          Object.assign(draft.value!.entry, { start: { hour: 20, min: 0 }, time: { minutes: 7, seconds: 0 } });
          addSlot();
          savePlan();
        },
      }),
    );

  /** The answer to a save, with another value in its plan. It names no device: the phone that has saved knows it. */
  const inPlan = (command: Command, sent: Message[1], fields: object) =>
    changing(`${command}-res`, () => ({
      ...sent,
      gMacaddr: undefined,
      tMacaddr: undefined,
      tempSlot: { ...((sent.tempSlot ?? sent.timerSlots) as object), ...fields },
    }));

  // Five minutes where seven were entered. Both keys are given because a weekly timer keeps its
  // slots under the day, and the other edited plans under slot.
  const rounded = { slot: [slot(20, 0, 5)], Mo: [slot(20, 0, 5)] };

  // The last item is the activation expected after the save. For the interval plan it must also
  // carry the start date, which the edit has not touched.
  const edits = [
    ['addOrEditTimer', 'T', 1, { command: 'activateTimerMode', payload: { timerIndex: 1 } }],
    ['saveOddEvenSlot', 'O', 0, { command: 'activateOddEvenMode' }],
    ['saveIntervalSlot', 'I', 1, { command: 'activateIntervalMode', payload: { planIndex: 1, ...day } }],
  ] as const;

  it.each([
    ...edits,
    ['saveMonthTimer', 'Y', 0, { command: 'activateMonthMode' }],
    ['saveTimerCalendar', 'D', 0, { command: 'activateDelayMode' }],
  ] as const)('%s is activated by the list that shows it, and not again by a late answer', async (...row) => {
    const [command, mode, index, next] = row;
    const { line, expectEqualRecords } = await edit(command, mode, index);
    line.reachCloud();
    // The answer to the save is taken off the line before the app hears it, so the list that
    // fetchTree asks for arrives first.
    const late = line.toApp.splice(0);
    await wait(10);
    fetchTree();
    const heard: string[] = [];
    // Records the event name and hands the message on unchanged.
    const note = (message: Message) => (heard.push(message[0]), message);
    await line.deliver(0, note);
    const activations = () => heard.filter((event) => event === `${next.command}-res`).length;
    expect(activations()).toBe(1);
    line.toApp.push(...late);
    await line.deliver(0, note);
    // The list heard covers both deliveries, so a count that is still 1 proves that the late
    // answer set off no second activation.
    expect([activations(), texts()]).toEqual([1, []]);
    expectEqualRecords();
    if (mode === 'I') expect(lawnNow().intervalMode[1]).toMatchObject(day);
  });

  // The new _id and ecoOn were not chosen in the editor, so their difference must not count as
  // other values: the wait ends and the draft is gone.
  it.each(edits)('%s takes a plan whose own fields the server has renewed', async (command, mode, index) => {
    const { line, sent } = await edit(command, mode, index);
    await line.deliver(0, inPlan(command, sent, { _id: 'new', ecoOn: 9 }));
    expect([isAwaited(command), draft.value]).toEqual([false, undefined]);
  });

  it.each(edits)('%s with other values is activated, and the editor stays', async (command, mode, index, next) => {
    const { line, sent } = await edit(command, mode, index);
    const editor = shownPanel.value;
    await line.deliver(0, inPlan(command, sent, rounded));
    // The answer's 5 minutes are stored at once, although 7 were sent.
    expect(planAt(lawnNow(), mode, index)).toMatchObject(rounded);
    await wait(3);
    // The activation has to wait for the device list, so at this moment the request for that list
    // is the only command sent.
    expect(sentCommands()).toEqual(['getAllDevices']);
    line.reachCloud();
    // The messages are passed to the app by hand, so that the activation can be seen in toCloud
    // before deliver carries it on.
    for (const [event, message] of line.toApp.splice(0)) hear(event as ServerEvent, message);
    await wait(0);
    // The array must match in length too, so exactly one command may be waiting.
    expect(line.toCloud).toMatchObject([next]);
    await line.deliver();
    expect([shownPanel.value, texts()]).toEqual([editor, [words.otherValues]]);
  });

  it.each([
    ['a plan that is not in force', 0],
    ['a new plan', undefined],
  ])('keeps %s with other values where the server has it, and activates nothing', async (_, index) => {
    const { line, sent } = await edit('addOrEditTimer', 'T', index);
    await line.deliver(0, inPlan('addOrEditTimer', sent, rounded));
    // A new plan has no index. It follows the two existing ones and so lands at position 2.
    expect(lawnNow().timerMode[index ?? 2]).toMatchObject(rounded);
    await wait(3);
    expect([sentCommands(), texts()]).toEqual([['getAllDevices'], [words.otherValues]]);
  });

  it.each([2, 20])("takes the exact answer %i s after another phone's", async (seconds) => {
    const { line, sent, expectSuccess } = await edit('saveOddEvenSlot', 'O', 0);
    // The own command is held back so that the other phone's reaches the cloud first. That one is
    // for the same device but has 5 minutes instead of 7, so its answer must neither pass for the
    // own one nor leave a warning once the exact answer has come.
    const own = line.toCloud.splice(0);
    line.fromOtherPhone(['saveOddEvenSlot', { ...sent, tempSlot: oddEvenPlan({ slot: rounded.slot }) }]);
    await line.deliver(seconds);
    line.toCloud.push(...own);
    await line.deliver(5);
    expectSuccess();
    expect(texts()).toEqual([]);
  });

  it.each([
    ['as it was sent', {}],
    ['with other values', rounded],
  ])('adds a plan %s once, although a new list has brought it before its answer', async (_, fields) => {
    const { line, sent, expectEqualRecords } = await edit('addOrEditTimer', 'T');
    line.reachCloud();
    // With the answer set aside, the fetched list brings the plan first. The answer then describes
    // a plan that is already there, and adding it again would make the records differ from the
    // cloud's.
    const overtaken = line.toApp.splice(0);
    fetchTree();
    await line.deliver();
    line.toApp.push(...overtaken);
    await line.deliver(0, inPlan('addOrEditTimer', sent, fields));
    expectEqualRecords();
  });

  it.each([
    ['closes the page', false],
    ['leaves it open if that calls itself an update', true],
  ])('takes durations that the server has rounded itself; the activation %s', async (_, isUpdate) => {
    const act = ({ lawn }: Garden) => [openAdjuster('I', lawn, 1), setOffset(5), saveAdjustment()];
    const { line } = await send(row({ command: 'adjustIntervalDuration', prepare: following('I'), act }));
    const page = shownPanel.value;
    // The second plan runs for 10 minutes, and the offset of 5 makes that 15:00. The answer says
    // 14:59, which must still end the wait without a warning.
    const round = changing('adjustIntervalDuration-res', () => ({ slot: [slot(10, 0, 14, 59)] }));
    const mark = changing('activateIntervalMode-res', () => ({ updateIntervalFlag: isUpdate, delFlag: false }));
    // Each of the two changes touches only its own event, so they can be chained in either order.
    await line.deliver(4, (message) => mark(round(message)));
    expect([isAwaited('adjustIntervalDuration'), texts()]).toEqual([false, []]);
    expect([lawnNow().intervalMode[1].act, shownPanel.value === page]).toEqual([true, isUpdate]);
  });

  // None of these values can be a position in a list. The answer still ends the wait, but the
  // position must not be stored: timerIndex stays 1, while the mode goes from O to T.
  it.each(['', 'none', -1, 0.5])('ends an activation whose answer names the position "%s"', async (timerIndex) => {
    const act = ({ lawn }: Garden) => modeActions.T.activate(lawn, 1);
    const { line } = await send(row({ command: 'activateTimerMode', prepare: following('O'), act }));
    await line.deliver(
      0,
      changing('activateTimerMode-res', () => ({ timerIndex })),
    );
    expect([isAwaited('activateTimerMode'), lawnNow()]).toMatchObject([false, { currentMode: 'T', timerIndex: 1 }]);
  });
});

// The order names no wType, yet the answer has one. A field that was never sent must not keep the
// command waiting.
it('lets nothing decide that was not sent', async () => {
  const order = { action: true, duration: 5, eco: false, doBackSwitch: true, susFlag: false } as const;
  const act = ({ home, lawn }: Garden) =>
    sendSocketCmd('activateManualMode', { gId: home._id, tId: lawn.macaddr, ...order });
  const { line } = await send(row({ command: 'activateManualMode', act }));
  await line.deliver(
    0,
    changing('activateManualMode-res', () => ({ manualMode: { ...order, wType: 'd' } })),
  );
  expect(isAwaited('activateManualMode')).toBe(false);
});

// The wish is 83 and the device answers 80. This counts as success, and the valve's record keeps
// the 80.
it('takes the pulse width that the device has made of the wish', async () => {
  const act = ({ valve }: Garden) => [editValvePulse(valve, 'pulse'), answer('83')];
  const { line, garden } = await send(row({ command: 'setPulseWidth', act }));
  await line.deliver(
    0,
    changing('setPulseWidth-res', () => ({ pulseWidth: 80 })),
  );
  expect([titles(), garden.valve.pulse]).toEqual([[Lan.successTile], 80]);
});

it('tells no success for flow rules that come back without the one that was set', async () => {
  function act({ lawn }: Garden): void {
    openAdvancedFlow(lawn);
    Object.assign(advancedFlowDraft, { sdm: 20, sds: 0, sdo: true });
    saveAdvancedFlow();
  }
  const { line } = await send(row({ command: 'editAdvFlow', act }));
  // The answer holds other flow rules but none of sdm, sds and sdo. A missing field counts as a
  // different value here, so the panel stays open.
  await line.deliver(
    3,
    changing('editAdvFlow-res', () => ({ value: { sva: 50, svp: true } })),
  );
  expect([shownPanel.value, texts()]).toEqual(['advancedFlow', [words.otherValues]]);
});

it('tells no success for the rain switch when the thresholds before it had other values', async () => {
  const act = ({ home, lawn }: Garden) =>
    saveRainSettings(lawn.macaddr, { ...rainSettings({ gateway: home, device: lawn }), rainP: 12.5, wc: true });
  const { line } = await send(row({ command: 'editRsSetting', act }));
  line.reachCloud();
  // Puts the answer about the thresholds ahead of the one about the switch. Its 12 against the
  // 12.5 that was sent must be remembered until the switch's answer arrives, or that would report
  // success.
  line.toApp.sort(([event]) => (event === 'editRainfallTH-res' ? -1 : 1));
  await line.deliver(
    3,
    changing('editRainfallTH-res', () => ({ rainP: 12 })),
  );
  expect([texts(), lawnNow()]).toMatchObject([[words.otherValues], { rainP: 12.5, wc: true }]);
});

describe('whose account a message is for', () => {
  // Changes the shared session only. Whether this happens before or after a command is sent
  // decides whose command it is.
  function beInvitee(): void {
    session.set('inviteeLogin', true);
    session.set('userId', 'guest');
  }

  it.each([
    ["another owner's, in the owner's session", () => {}, 'neighbour'],
    ["another owner's, in an invitee's session", beInvitee, 'neighbour'],
    ["the invitee's own, which the command did not name", beInvitee, 'guest'],
  ])('drops %s', async (_, signIn, userId) => {
    const { line, garden } = await send(setParameter);
    // Signing in comes after sending, so the command went out without the guest's ID. That is why
    // even the answer with the invitee's own ID is dropped in the last case.
    signIn();
    await line.deliver(
      0,
      changing('editPnp-res', () => ({ userId })),
    );
    expect([isAwaited('editPnp'), garden.valve.ltsp === 2]).toEqual([true, false]);
  });

  it("takes an answer that repeats the invitee's own ID", async () => {
    // Here the sign-in comes first, so the command is sent as the guest and an answer with that ID
    // is accepted.
    await send(row({ command: 'setPushSwitch', act: () => [beInvitee(), changePushSwitch('rStc', false)] }));
    hear('setPushSwitch-res', { result: 'Succeed', userId: 'guest' });
    expect([isAwaited('setPushSwitch'), user.value.rStc]).toEqual([false, false]);
  });

  it('names all who share the garden, but not the sender, as those who hear of a change', async () => {
    await send(setParameter);
    // The empty entry stands for an invitee without an ID and must leave no gap in the list. Once
    // the guest is the sender, the owner's ID takes the guest's place.
    Object.assign(account.value!, { invitee: [{ inviteeId: 'guest' }, {}, { inviteeId: 'gardener' }] });
    expect(userList()).toBe('guest,gardener');
    beInvitee();
    expect(userList()).toBe(`${session.get('ownerId')},gardener`);
  });
});
