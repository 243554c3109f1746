import { expect, test } from 'vitest';
import { gateway, GATEWAY, keepTree } from '@fixtures/garden';
import { answer, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { lastPayload, sentCommands } from '@fixtures/socket';
import { popUps } from '@/app/screen/pop-ups';
import type { EndDeviceRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import { Lan } from '@/services/texts';
import { device, sevenDayPlan, slot } from '../../../cloud/records.ts';
import { copyPlan } from './copying';

const week = sevenDayPlan({ name: 'Week', Mo: [slot(5, 0, 10)] });
const FAR = 'AAAA000000000002';
const find = (id: string): EndDeviceRecord =>
  gateways.value.flatMap(({ pendravel = [] }) => pendravel).find(({ macaddr }) => macaddr === id)!;
const [target, source] = [() => find('T'), () => find('S')];

function open(fields: Partial<EndDeviceRecord> = {}): void {
  const from = device({ macaddr: 'S', name: 'S', timerMode: [week], intervalMode: [{ act: true } as never], wc: true });
  const own: Partial<EndDeviceRecord> = { pausedMode: 'Y', mqId: '07-x', monthMode: [{} as never], timerIndex: 3 };
  keepTree(
    gateway([device({ macaddr: 'O' }), device({ macaddr: 'T', name: '<i>T</i>', ...own, ...fields })]),
    gateway([from], { macaddr: FAR }),
  );
}

async function copy(): Promise<void> {
  const copying = copyPlan(target(), source());
  await answer(true);
  await copying;
}

const places = { sourceGindex: 1, targetGindex: 0, sourceTindex: 0, targetTindex: 1 };

test('a device takes over all plans of another one, and none of them is in force', async () => {
  open();
  const copying = copyPlan(target(), source());
  expect(told()).toMatchObject({ markup: expect.stringMatching(/<b>&#60;i&#62;T.*, too\. Do you/) as string });
  await answer(true);
  await copying;
  expect(lastPayload('copyPlan')).toMatchObject({ sourceGId: FAR, targetGId: GATEWAY, ...places });

  // Another phone moves the target, and copies something else meanwhile.
  gateways.value[0].pendravel!.reverse();
  hear('copyPlan-res', { result: 'Succeed', ...places, sourceTindex: 1 });
  expect(target().timerMode).toEqual([]);
  hear('copyPlan-res', { result: 'Succeed', ...places });
  expect(told()).toBe(`${Lan.osucceed}\n\n${target().name}: ${Lan.noTimer}`);
  expect(target()).toMatchObject({ currentMode: 'N', timerMode: [week], intervalMode: [{ act: false }], wc: true });
  expect(target()).toMatchObject({ pausedMode: '', mqId: '', timerIndex: 3, monthMode: source().monthMode });
  target().timerMode[0].Mo[0].D = 99;
  expect(source()).toMatchObject({ timerMode: [week], intervalMode: [{ act: true }] });
});

test('whoever copies from a device without plans reads so', () => {
  open();
  void copyPlan(source(), find('O'));
  expect(told()).toMatchObject({ markup: expect.stringContaining(Lan.noInt) as string });
  void copyPlan(target(), source());
  expect(told()).toMatchObject({ markup: expect.not.stringContaining(Lan.noInt) as string });
});

test('what another phone copied comes with a fresh device list', () => {
  open();
  hear('copyPlan-res', { result: 'Succeed', ...places });
  expect(sentCommands()).toEqual(['getAllDevices']);
  expect(popUps).toHaveLength(0);
  hear('copyPlan-res', { result: 'gUpdateError', ...places });
  expect(popUps).toHaveLength(0);
});

test('within one gateway the target’s gateway isn’t named, and a refusal changes nothing', async () => {
  open();
  gateways.value[0].pendravel!.push(...gateways.value[1].pendravel!.splice(0));
  await copy();
  expect(lastPayload('copyPlan')).toMatchObject({ sourceGId: GATEWAY, targetGId: '', sourceTindex: 2 });
  hear('copyPlan-res', { result: 'No', errMsg: 'Too busy' });
  expect(told()).toBe(`${Lan.msgFail1}Too busy)`);
  expect(target().timerMode).toEqual([]);
});

const between = { currentMode: 'M', doBack: true, prevMode: 'T' } as const;
test.each([
  ['waters', { currentMode: 'M', total: 10, onDuration: 5 }, () => Lan.stopW],
  ['waits for its next pulse', { ...between, manualMode: [{ action: true, duration: 9 }] }, () => Lan.stopW],
  ['is about to return to its plan', between, () => Lan.deact1 + Lan.tMode + Lan.deact2],
  ['is a master valve', { currentMode: 'Z' }, () => Lan.deact1 + Lan.zMode + Lan.deact2],
] as const)('a device that %s takes no plans', async (_, fields, text) => {
  open(fields as Partial<EndDeviceRecord>);
  await copyPlan(target(), source());
  expect(told()).toBe(`<i>T</i>: ${text()}`);
  expect(sentCommands()).toEqual([]);
});

test('a device that has begun to water while the user was asked takes no plans either', async () => {
  open();
  const copying = copyPlan(target(), source());
  Object.assign(target(), { currentMode: 'M', total: 10, onDuration: 5 });
  await answer(true);
  await copying;
  expect([told(), sentCommands()]).toEqual([`<i>T</i>: ${Lan.stopW}`, []]);
});
