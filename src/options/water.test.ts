import { beforeEach, expect, it, vi } from 'vitest';
import { device, gateway, keepTree } from '@fixtures/garden';
import { texts } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { sent } from '@fixtures/socket';
import { settled } from '@fixtures/time';
import { popUps } from '@/app/screen/pop-ups';
import { accountVolumeUnit } from '@/app/values/amounts';
import type { EndDeviceRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import { Lan } from '@/services/texts';
import { changeVolumeUnit, chosenVolumeUnit } from './volume-unit';
import { changePriceUnit, editWaterPrice, priceUnit } from './water-price';

beforeEach(() => {
  keepTree(gateway([], { _id: 'g1', wf: 2.5 }), gateway([], { _id: 'g2', macaddr: 'A2' }));
});

it.each([
  ['1,23456', undefined, 1.2346],
  ['3x', undefined, 3],
  ['2.50', undefined, undefined],
  ['-1', Lan.invalidInput, undefined],
  ['0.00001', Lan.invalidInput, undefined],
  ['1.234,56', Lan.invalidInput, undefined],
  [' ', Lan.wpne, undefined],
])('a water price typed as %j', async (typed, problem, wf) => {
  void editWaterPrice(gateways.value[0]);
  const { question } = popUps[0].props as { question: { check: (text: string) => string | undefined } };
  expect(question.check(typed)).toBe(problem);
  popUps[0].close(problem ? undefined : typed);
  await settled();
  expect(sent[0]?.payload.wf).toBe(wf);
});

it('a price belongs to the gateway whose page is open', () => {
  changePriceUnit(gateways.value[1], 'G');
  expect(gateways.value.map(priceUnit)).toEqual(['F', 'G']);
  hear('editCu-res', { result: 'busy' });
  expect(gateways.value.map(priceUnit)).toEqual(['F', 'F']);
  hear('editWf-res', { result: 'Succeed', gMacaddr: 'A2', wf: 4 });
  expect(gateways.value.map(({ wf }) => wf)).toEqual([2.5, 4]);
});

it.each(['refused', 'lost'])('the volume unit goes back when its change is %s', (how) => {
  void changeVolumeUnit('G');
  expect([chosenVolumeUnit.value, accountVolumeUnit()]).toEqual(['G', 'L']);
  if (how === 'lost') vi.advanceTimersByTime(10_000);
  else hear('changeVolU-res', { result: 'busy' });
  expect([chosenVolumeUnit.value, texts()]).toEqual(['L', [Lan.timeout]]);
});

it('a phone that missed the change of the unit has the new one from the next device list', () => {
  for (const unit of ['G', 'L'] as const) {
    hear('getAllDevices-res', { device: { nexora: [], volU: unit }, GTimeStamps: [], dT: 0 });
    expect(accountVolumeUnit()).toBe(unit);
  }
});

it.each([
  [{ currentMode: 'N', intervalMode: [{ act: true, wType: 'v' }] }, false],
  [
    {
      currentMode: 'I',
      intervalMode: [
        { act: false, wType: 'v' },
        { act: true, wType: 'd' },
      ],
    },
    false,
  ],
  [{ currentMode: 'I', intervalMode: [{ act: true, wType: 'v' }] }, true],
  [{ currentMode: 'T', timerIndex: 1, timerMode: [{ wType: 'd' }, { wType: 'v' }] }, true],
  [{ currentMode: 'D', delayMode: [{}], dwType: 'v' }, true],
  [{ pausedMode: 'D', delayMode: [{}], dwType: 'v' }, true],
  [{ currentMode: 'M', susFlag: true, susMode: 'I,1', intervalMode: [{ wType: 'd' }, { wType: 'v' }] }, true],
  [{ currentMode: 'M', manualMode: [{ action: false, wType: 'v' }] }, false],
  [{ currentMode: 'N', sva: 100, svo: true }, 'rules'],
] as const)('a new unit leaves all amounts as they are, and says so: %o', (fields, told) => {
  keepTree(gateway([device(fields as unknown as Partial<EndDeviceRecord>)]));
  const before = JSON.stringify(gateways.value);
  void changeVolumeUnit('G');
  hear('changeVolU-res', { result: 'Succeed' });
  expect([accountVolumeUnit(), JSON.stringify(gateways.value)]).toEqual(['G', before]);
  if (told === 'rules') expect(texts()[0]).toContain(Lan.adv6);
  else expect(texts()).toEqual(told ? [Lan.changeVolAlert] : []);

  hear('changeVolU-res', { result: 'Succeed', volU: 'L' });
  expect([accountVolumeUnit(), texts().length]).toEqual(['L', told ? 1 : 0]);
});
