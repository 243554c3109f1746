import { beforeEach, describe, expect, it, vi } from 'vitest';
import { gateway, home, keepTree, LAWN, lawn, listOf } from '@fixtures/garden';
import { answer, texts, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { connectLink, lastPayload, linked, sentCommands } from '@fixtures/socket';
import { setTime, settled, wait } from '@fixtures/time';
import { fetchTree } from '@/app/link/link';
import { ifListed } from '@/app/link/once-known';
import { showDeviceList } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { moveItem, openDeviceOrder, saveListOrder } from '@/devices/inventory/order';
import { removeDevice } from '@/devices/inventory/remove-device';
import { saveRules } from '@/history/weather/temperature';
import { typedRules } from '@/history/weather/temperature-rules';
import { modeActions } from '@/plans/modes/mode-actions';
import { pausePlans } from '@/plans/pause/pausing';
import { resumeAllPlans } from '@/plans/pause/resuming';
import { copyPlan } from '@/plans/stored/copying';
import { planHandle } from '@/plans/stored/plan-handle';
import { change } from '@/protocol/change';
import type { Command } from '@/protocol/commands';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import { endOverdue } from '@/services/time-outs';
import { openBatch } from '@/watering/batch/batch-page';
import { stopShortcut } from '@/watering/batch/batch-shortcuts';
import { startShownBatch } from '@/watering/batch/batch-start';
import { changeInstantSwitch, sendInstantDraft } from '@/watering/instant/instant-switch';
import { device, intervalPlan, sevenDayPlan, slot } from '../cloud/records.ts';

// A command that names a gateway, a device or a plan by its place must not go by an old device list. Here the user taps
// while the new one is under way: another phone has taken out the first device, and the first plan of the lawn.

const [SHED, HEDGE] = ['D000000000000008', 'D000000000000009'];
const batch = { chainMode: [{ use: true, dm: 5, ds: 0, start: '0' as const }] };

function garden(isNew: boolean) {
  const weeks = [5, 6].map((hour) => sevenDayPlan({ Mo: [slot(hour, 0, 5)] }));
  const intervals = [5, 6].map((hour) => intervalPlan({ slot: [slot(hour, 0, 5)] }));
  const plans = { timerMode: weeks.slice(isNew ? 1 : 0), intervalMode: intervals.slice(isNew ? 1 : 0) };
  const paused = { pausedMode: 'T', timerIndex: isNew ? 0 : 1 } as const;
  const devices = [
    device({ macaddr: SHED, name: 'Shed', currentMode: 'O', ...batch }),
    device({ macaddr: LAWN, name: 'Lawn', ...plans, ...paused, ...batch }),
    device({ macaddr: HEDGE, name: 'Hedge', currentMode: 'O', ...batch }),
  ];
  return gateway(devices.slice(isNew ? 1 : 0));
}

const hedge = () => home().pendravel!.find(({ macaddr }) => macaddr === HEDGE)!;

beforeEach(() => {
  setTime('2026-06-01T08:00:00Z');
  showDeviceList();
  keepTree(garden(false));
});

describe.each<[what: string, tap: () => unknown, command: Command, places: object]>([
  ['activating a plan', () => modeActions.T.activate(lawn(), 1), 'activateTimerMode', { timerIndex: 0 }],
  ['resuming a plan', () => modeActions.T.resume(lawn(), 1), 'activateTimerMode', { timerIndex: 0 }],
  ['resuming all', () => [resumeAllPlans(), answer(true)], 'activateTimerMode', { timerIndex: 0 }],
  [
    'the first day of an interval plan',
    () => [modeActions.I.activate(lawn(), 1), answer({ Y: 2026, X: 6, Z: 2 })],
    'activateIntervalMode',
    { planIndex: 0, Z: 2 },
  ],
  [
    'the rules of an interval plan',
    () => saveRules({ device: LAWN, plan: planHandle(lawn(), 'I', 1) }, { ...typedRules({}), tls: true, tlsth: 4 }),
    'editTempTH2',
    { planIndex: 0 },
  ],
  ['copying plans', () => [copyPlan(lawn(), hedge()), answer(true)], 'copyPlan', { sourceTindex: 1, targetTindex: 0 }],
  [
    'another order',
    () => [openDeviceOrder(home()), moveItem(2, 0), saveListOrder()],
    'reOrderPn',
    { pnNewOrder: [1, 0] },
  ],
  ['removing a device', () => [removeDevice(home(), lawn()), answer(true)], 'removePendravel', { tIndex: 0 }],
  [
    'pausing all',
    () => pausePlans({ gateway: home().macaddr, devices: [SHED, HEDGE], all: true }, { preset: 24, own: 1 }),
    'pausePlan',
    { tId: LAWN, st: [1] },
  ],
  [
    'a batch',
    () => [openBatch(home().macaddr), startShownBatch()],
    'saveChainMode',
    { pnIndex: [0, 1], chainMode: [{}, {}] },
  ],
])('%s', (_, tap, command, places) => {
  beforeEach(async () => {
    fetchTree();
    tap();
    await settled();
  });

  it('goes by the new list', async () => {
    expect(sentCommands()).toEqual(['getAllDevices']);
    hear('getAllDevices-res', listOf(garden(true)));
    await wait(1);
    expect(lastPayload(command)).toMatchObject(places);
  });

  it('is not sent any more once the user knows that it failed', async () => {
    await wait(10);
    expect(told()).toBe(Lan.timeout);
    hear('getAllDevices-res', listOf(garden(true)));
    await wait(1);
    expect([sentCommands(), popUps.length]).toEqual([['getAllDevices'], 1]);
  });
});

describe('on a link that turns out to be dead', () => {
  const lose = () => connectLink.mockImplementationOnce(() => void (linked.value = false));

  it.each(['at the tap', 'after the wait for a list'])(
    'an order goes by the list of the next one, %s',
    async (when) => {
      const isLate = when !== 'at the tap';
      if (isLate) fetchTree();
      else lose();
      modeActions.T.activate(lawn(), 1);
      await settled();
      if (isLate) lose();
      if (isLate) hear('getAllDevices-res', listOf(garden(false)));
      await wait(1);
      expect(linked.value).toBe(false);
      linked.value = true;
      fetchTree();
      hear('getAllDevices-res', listOf(garden(true)));
      await wait(1);
      expect(lastPayload('activateTimerMode')).toMatchObject({ timerIndex: 0 });
    },
  );

  it('what the app does by itself has to wait', () => {
    lose();
    expect(ifListed(() => true)).toBe(false);
    linked.value = true;
  });
});

describe('a series of commands that is cut short by a lost link', () => {
  beforeEach(async () => {
    home().pendravel![0].pausedMode = 'O';
    void resumeAllPlans();
    await answer(true);
    await wait(0.5);
    linked.value = false;
    await wait(1);
    linked.value = true;
    fetchTree();
    await wait(1);
    expect(sentCommands()).toEqual(['activateOddEvenMode', 'getAllDevices']);
  });

  it('goes on by the new list', async () => {
    hear('getAllDevices-res', listOf(garden(true)));
    await wait(1);
    expect(lastPayload('activateTimerMode')).toMatchObject({ tId: LAWN, timerIndex: 0 });
  });

  it('ends with one word when none comes', async () => {
    await wait(40);
    expect([texts(), sentCommands()]).toEqual([[Lan.timeout], expect.not.arrayContaining(['activateTimerMode'])]);
  });
});

describe('what ends something', () => {
  const manualMode = [{ action: true, duration: 5 }];
  const watering: Partial<EndDeviceRecord> = { currentMode: 'M', prevMode: 'M', doBack: true, manualMode };

  const deletePlan = async () => {
    modeActions.T.remove(lawn(), 1);
    await answer(true);
  };

  it.each<[when: string, hasCome: boolean, place: number]>([
    ['goes by the new list', true, 0],
    ['is done after ten seconds without it', false, 1],
  ])('%s', async (_, hasCome, index) => {
    fetchTree();
    await deletePlan();
    if (hasCome) hear('getAllDevices-res', listOf(garden(true)));
    await wait(hasCome ? 1 : 10);
    expect(lastPayload('removeTimer')).toMatchObject({ index });
  });

  it('is not done any more once the phone has slept for hours', async () => {
    fetchTree();
    await deletePlan();
    vi.setSystemTime(Date.now() + 3 * 3_600_000);
    endOverdue();
    await wait(1);
    expect([told(), sentCommands()]).toEqual([Lan.timeout, ['getAllDevices']]);
  });

  it('stops a batch that the old list knows nothing of', async () => {
    fetchTree();
    stopShortcut(home().macaddr, 0);
    hear('getAllDevices-res', listOf(gateway([device({ macaddr: LAWN, name: 'Lawn', ...watering, ...batch })])));
    await wait(3);
    expect(lastPayload('activateManualMode')).toMatchObject({ tId: LAWN, action: false });
  });

  it('stops all devices of a batch soon after those ten seconds', async () => {
    for (const one of home().pendravel!) change(one, watering);
    fetchTree();
    stopShortcut(home().macaddr, 0);
    await wait(12);
    expect(sentCommands()).toEqual(['getAllDevices', ...Array(3).fill('activateManualMode')]);
  });

  it('stops the water that has outlasted the pause of a plan, and leaves the plan in force', async () => {
    change(lawn(), { ...watering, currentMode: 'T' });
    fetchTree();
    changeInstantSwitch(home(), lawn(), 'off');
    const after = garden(true);
    change(after.pendravel![0], { ...watering, currentMode: 'T' });
    hear('getAllDevices-res', listOf(after));
    await wait(1);
    expect(lastPayload('activateTimerMode')).toMatchObject({ tId: LAWN, timerIndex: 0 });
  });

  it('fails in part when the old list can’t tell whether a device waters that was to', async () => {
    change(hedge(), watering);
    changeInstantSwitch(home(), lawn(), 'on');
    sendInstantDraft();
    await wait(30);
    popUps.splice(0);
    fetchTree();
    stopShortcut(home().macaddr, 0);
    await wait(12);
    expect([told(), lastPayload('activateManualMode')]).toMatchObject([Lan.timeout, { tId: HEDGE, action: false }]);
  });

  it('fails when the old list, all there is, knows of no water to stop', async () => {
    fetchTree();
    stopShortcut(home().macaddr, 0);
    await wait(10);
    expect([told(), sentCommands()]).toEqual([Lan.timeout, ['getAllDevices']]);
  });
});
