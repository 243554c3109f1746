import { afterEach, beforeEach, describe, expect, it, test } from 'vitest';
import { effectScope, nextTick, type EffectScope } from 'vue';
import { device as deviceWith, gateway, GATEWAY, home, keepTree, LAWN, lawn, listOf } from '@fixtures/garden';
import { hear, hearOfLawn } from '@fixtures/server';
import { sentCommands } from '@fixtures/socket';
import { jump, setTime } from '@fixtures/time';
import { prepareMainScreen } from '@/devices/list/main-screen';
import { hasInstantOrder } from '@/plans/stored/standing';
import type { EndDeviceRecord } from '@/protocol/records';
import { ecoPause } from './eco-pause';
import { modeAfterInstant, planModesAhead, watersOrWaits } from './work-ahead';

const HEDGE = 'D000000000000002';
const on: Partial<EndDeviceRecord> = { currentMode: 'M', manualMode: [{ action: true, duration: 5 }], doBack: true };
const off = { action: false, duration: 0, Y: 2026, X: 6, Z: 1, H: 8, M: 0 };
const address = { gId: GATEWAY, tId: LAWN };

let screen: EffectScope;

beforeEach(() => {
  setTime('2026-06-01T08:00:20Z');
  screen = effectScope();
  screen.run(prepareMainScreen);
});
afterEach(() => screen.stop());

const device = (fields: Partial<EndDeviceRecord> = {}) => deviceWith(structuredClone(fields));

/** The garden has one device, of which the server tells this. */
const open = (fields: Partial<EndDeviceRecord>): void => keepTree(gateway([device(fields)]));

/** A new list: the device does what it did, but for these fields. */
const list = (fields: Partial<EndDeviceRecord> = {}): void =>
  hear('getAllDevices-res', listOf(gateway([{ ...lawn(), ...fields }])));

const turnOff = (order: object = off, tMacaddr = LAWN): void =>
  hearOfLawn('activateManualMode-res', { tMacaddr, manualMode: { ...order, doBackSwitch: true } });

async function pass(seconds: number): Promise<void> {
  jump(seconds);
  await nextTick();
}

describe('some minutes after OFF', () => {
  test.each<[string, () => void]>([
    ['did nothing', () => (open({}), turnOff())],
    ['was a master valve', () => (open({ ...on, prevMode: 'Z' }), turnOff())],
    [
      'has watered for its time',
      () => {
        open({ ...on, prevMode: 'T', total: 5, onDuration: 1 });
        hear('wateringOff', { ...address, isFakeOff: 0 });
      },
    ],
    ['was off when the app was opened', () => open({ ...on, manualMode: [off], prevMode: 'T' })],
  ])('one device list tells what a device does that %s', async (_, begin) => {
    begin();
    const before = modeAfterInstant(lawn());
    await pass(100);
    expect(sentCommands()).toEqual([]);
    await pass(140);
    expect([sentCommands(), modeAfterInstant(lawn())]).toEqual([['getAllDevices'], before]);
    list();
    await pass(200);
    expect([sentCommands(), modeAfterInstant(lawn())]).toEqual([['getAllDevices'], 'M']);
  });

  test('one list tells of two devices, also if the second one is due while it is on its way', async () => {
    keepTree(gateway([device(), device({ macaddr: HEDGE })]));
    turnOff();
    await pass(60);
    turnOff(off, HEDGE);
    await pass(100);
    await pass(60);
    expect(sentCommands()).toEqual(['getAllDevices']);
  });

  test('the list also tells if the plan waters by then', async () => {
    open({ ...on, prevMode: 'T' });
    turnOff();
    await pass(60);
    hear('wateringOn', { ...address, onDuration: 30, total: 30 });
    await pass(150);
    expect(sentCommands()).toEqual(['getAllDevices']);
  });

  test.each<[string, Partial<EndDeviceRecord>]>([
    ['is back in its plan', { currentMode: 'T' }],
    ['waters again', { manualMode: [{ ...off, action: true, duration: 30, M: 2 }] }],
    ['isn’t to go back', { doBack: false }],
    ['had no plan', { prevMode: 'N' }],
  ])('no list is needed if the server has told that the device %s', async (_, told) => {
    open({ ...on, prevMode: 'T' });
    turnOff();
    await pass(90);
    Object.assign(lawn(), told);
    await pass(300);
    expect(sentCommands()).toEqual([]);
  });

  test.each<[string, () => void]>([
    ['did nothing', () => (open({}), turnOff())],
    [
      'has reported its end',
      () => {
        open({ ...on, prevMode: 'T' });
        turnOff();
        hear('wateringOff', { ...address, isFakeOff: 0 });
      },
    ],
  ])('what the list has told of a device that %s holds, however often that is lost', async (_, begin) => {
    begin();
    await pass(200);
    list();
    for (const status of ['Not connected', 'Connected', 'Connected', 'Not connected'] as const) {
      lawn().status = status;
      await pass(200);
      expect([sentCommands(), modeAfterInstant(lawn())]).toEqual([['getAllDevices'], 'M']);
    }
  });

  test('a device that was lost has its time from when it is back', async () => {
    open({ ...on, prevMode: 'T' });
    turnOff();
    lawn().status = 'Not connected';
    await pass(600);
    list();
    await pass(600);
    expect(modeAfterInstant(lawn())).toBe('T');
    lawn().status = 'Connected';
    await pass(30);
    expect([sentCommands(), modeAfterInstant(lawn())]).toEqual([[], 'T']);
    await pass(150);
    expect(sentCommands()).toEqual(['getAllDevices']);
    list();
    lawn().status = 'Not connected';
    await pass(30);
    expect(modeAfterInstant(lawn())).toBe('M');
  });

  test('a device whose reports stop after OFF keeps its plan, as it may not have heard of that', async () => {
    open({ ...on, prevMode: 'T' });
    hear('wateringOn', { ...address, onDuration: 2, total: 5 });
    turnOff();
    await pass(400);
    expect(watersOrWaits(lawn())).toBe(false);
    await pass(400);
    list({ status: 'Not connected' });
    expect(modeAfterInstant(lawn())).toBe('T');
  });

  test('a lost device keeps its plan, also when another one gets lost', async () => {
    keepTree(gateway([device({ ...on, prevMode: 'T' }), device({ ...on, macaddr: HEDGE, prevMode: 'T' })]));
    for (const one of [...home().pendravel!]) {
      turnOff(off, one.macaddr);
      one.status = 'Not connected';
      await pass(300);
    }
    await pass(300);
    keepTree({ ...home() });
    expect(home().pendravel!.map(modeAfterInstant)).toEqual(['T', 'T']);
  });

  test('the list tells, whatever the time of its gateway', async () => {
    open({ ...on, prevMode: 'T' });
    turnOff({ ...off, H: 12 });
    await pass(200);
    list();
    expect(modeAfterInstant(lawn())).toBe('M');
  });
});

test('OFF between two pulses ends the pause, also if the record still has it', () => {
  open({ ...on, prevMode: 'N' });
  turnOff();
  const ecoW = Date.now() + 600_000;
  list({ ecoW });
  expect(watersOrWaits(lawn())).toBe(false);
  // Later the home network lets the device water in pulses.
  list({ ecoW, manualMode: [{ ...off, action: true }] });
  expect(ecoPause(lawn())).toBeGreaterThan(0);
});

describe('a plan that was over before OFF stays so', () => {
  it.each<[string, () => unknown]>([
    [
      'although the next pulse was due',
      async () => {
        open({ prevMode: 'T' });
        turnOff();
        await pass(200);
        list({ ecoW: Date.now() + 600_000 });
      },
    ],
    [
      'although its next watering began before the device heard of OFF',
      async () => {
        open({ prevMode: 'T' });
        turnOff();
        await pass(5);
        hear('wateringOn', { ...address, onDuration: 5, total: 5 });
        await pass(10);
        hear('wateringOff', { ...address, isFakeOff: 0 });
      },
    ],
    [
      'although the server has noted OFF a minute earlier',
      async () => {
        open({ prevMode: 'T' });
        turnOff({ ...off, M: 1 });
        await pass(5);
        list({ manualMode: [off] });
      },
    ],
    ['when the app is opened anew', () => open({ ...on, manualMode: [off], prevMode: 'T', pausedMode: 'T' })],
  ])('%s', async (_, happen) => {
    await happen();
    expect([modeAfterInstant(lawn()), hasInstantOrder(lawn())]).toEqual(['M', false]);
  });

  it('but the home network may water the device right after OFF', async () => {
    open({});
    turnOff();
    await pass(10);
    hear('wateringOn', { ...address, onDuration: 30, total: 30 });
    await pass(60);
    hear('wateringOn', { ...address, onDuration: 29, total: 30 });
    expect(hasInstantOrder(lawn())).toBe(true);
  });

  it('when the home network waters the device later', () => {
    open({ ...on, manualMode: [{ ...off, H: 5 }], prevMode: 'T' });
    hear('wateringOn', { ...address, onDuration: 30, total: 30 });
    expect([planModesAhead(lawn()), hasInstantOrder(lawn())]).toEqual([[], true]);
  });
});

test('a watering in pulses that was ordered right after OFF can be stopped, although its record says off', async () => {
  open({});
  turnOff();
  turnOff({ ...off, action: true, duration: 30, eco: true });
  list({ manualMode: [off], ecoW: Date.now() + 290_000 });
  await pass(1);
  expect([watersOrWaits(lawn()), hasInstantOrder(lawn())]).toEqual([true, true]);
});
