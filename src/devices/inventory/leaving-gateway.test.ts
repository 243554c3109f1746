import { beforeEach, describe, expect, it } from 'vitest';
import { device, gateway, home, keepTree, LAWN, lawn } from '@fixtures/garden';
import { answer, told } from '@fixtures/pop-ups';
import { sentCommands } from '@fixtures/socket';
import { popUps } from '@/app/screen/pop-ups';
import type { EndDeviceRecord, ExtenderRecord } from '@/protocol/records';
import { account, gatewayOf, owner } from '@/services/account';
import { session } from '@/services/session';
import { Lan, words } from '@/services/texts';
import { moveDevice } from './move-device';
import { removeDevice } from './remove-device';
import { removeGateway } from './remove-gateway';

const ORCHARD = 'AAAA000000000002';
const BOX = 'D000000000000002';
const box = (outlet: number): EndDeviceRecord =>
  home().pendravel!.find(({ macaddr }) => macaddr === `${BOX}_${outlet}`)!;

const runs = { onDuration: 3, total: 5 };
const question = () => {
  const text = told() as string | { markup: string };
  return typeof text === 'string' ? text : text.markup.replace(/(<[^>]*>)+/g, ' ').trim();
};

beforeEach(() => {
  const outlets = ['Pump', 'Roses'].map((name, index) => device({ name, tType: 27, macaddr: `${BOX}_${index + 1}` }));
  keepTree(gateway([device(), ...outlets]), gateway([], { macaddr: ORCHARD, name: 'Orchard' }));
});

describe('before devices leave their gateway', () => {
  const operations: [string, () => unknown, unknown][] = [
    ['removePendravel', () => removeDevice(home(), lawn()), true],
    ['movePendravel', () => moveDevice(home(), lawn()), ORCHARD],
    ['removeNexora', () => removeGateway(home()), true],
  ];

  it.each(operations)('%s waits for the end of a watering that began under its question', async (_, begin, agreed) => {
    void begin();
    Object.assign(lawn(), runs);
    await answer(agreed);
    expect([question(), sentCommands()]).toEqual([expect.stringContaining(Lan.stopW), []]);
  });

  it.each(operations)('%s does not wait for a device that nobody can stop', async (command, begin, agreed) => {
    Object.assign(lawn(), runs, { status: 'Not connected' });
    void begin();
    await answer(agreed);
    expect(sentCommands()).toEqual([command]);
  });
});

it('a master valve stays while its zone valve waters', () => {
  Object.assign(box(1), { currentMode: 'Z', slaveV: [LAWN] });
  Object.assign(lawn(), runs);
  void removeDevice(home(), box(1));
  expect(question()).toBe(`Lawn: ${Lan.stopW}`);
});

describe('the question before a device is removed', () => {
  it('names all outlets that go, and the zone valves that would get no water', async () => {
    void removeDevice(home(), box(2));
    expect(question()).toContain('watering plans: Pump, Roses');
    expect(question()).not.toContain(Lan.setMaster18);
    // Another phone makes one a master valve, which is just being watered at once.
    Object.assign(box(1), { currentMode: 'M', doBack: true, prevMode: 'Z', slaveV: [LAWN, `${BOX}_2`] });
    await answer(true);
    expect([question(), sentCommands()]).toEqual([expect.stringContaining(`Lawn ${Lan.setMaster18}`), []]);
    await answer(true);
    expect(sentCommands()).toEqual(['removePendravel']);
  });

  it('speaks of plans only where there may be some', () => {
    const extender = { macaddr: 'E000000000000001', name: 'Shed', tType: 30 } as ExtenderRecord;
    home().ext = [extender];
    void removeDevice(home(), lawn());
    expect(question()).toContain(words.keepPlans);
    void removeDevice(home(), extender);
    expect(question()).toBe(`${Lan.removePn3} ${Lan.removePn2}`);
  });

  it('tells that a zone valve is free only without its master valve while the gateway is offline', () => {
    Object.assign(box(1), { currentMode: 'Z', slaveV: [LAWN] });
    home().status = 'Not connected';
    void removeDevice(home(), lawn());
    expect(question()).toContain(words.masterValveFirst);
  });
});

describe('the question before a gateway is removed', () => {
  it('names what goes and has to be powered off, and a way to keep the plans that is open', () => {
    void removeGateway(home());
    expect(question()).toContain(`Lawn, Pump, Roses\n\n${words.powerOffDevices}\n\n${words.keepPlans}`);
    void removeGateway(gatewayOf(ORCHARD)!);
    expect(question()).toBe(Lan.removeGw);
    account.value!.nexora.pop();
    void removeGateway(home());
    expect(question()).toContain(words.keepPlansLater);
  });

  it('tells an invitee whose gateway it is', () => {
    session.set('inviteeLogin', true);
    owner.value = { name: 'Ann', status: 'Accepted' } as never;
    void removeGateway(gatewayOf(ORCHARD)!);
    expect(question()).toBe(`This changes the account of Ann.\n\n${Lan.removeGw}`);
    expect(popUps).toHaveLength(1);
  });
});
