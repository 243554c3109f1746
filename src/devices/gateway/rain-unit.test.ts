/*
 * Checks how a change of the rain unit runs over several gateways: which are asked, what
 * thresholds they are sent, and what the user is told once they have answered, refused or kept
 * silent. The tests fill the account with small gateways, call `changeRainUnit`, and let answers
 * in one by one. `commonRainUnit` is read in between, since it shows the requested unit while a
 * command waits and the stored units afterwards.
 */
import { expect, it, vi } from 'vitest';
import { titles } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { sent, sentPayloads } from '@fixtures/socket';
import type { AccountRecord, GatewayRecord, RainUnit } from '@/protocol/records';
import { account, gateways } from '@/services/account';
import { Lan } from '@/services/texts';
import { changeRainUnit, commonRainUnit } from './rain-unit';

/**
 * Each pair of thresholds becomes one device. The cast is needed because just the fields that the
 * conversion reads are there.
 */
const gateway = (macaddr: string, rUnit: RainUnit | undefined, ...thresholds: [rainP?: number, rainF?: number][]) => {
  const pendravel = thresholds.map(([rainP, rainF], index) => ({ macaddr: `${macaddr}-${index}`, rainP, rainF }));
  return { _id: `id-${macaddr}`, macaddr, rUnit, pendravel } as unknown as GatewayRecord;
};
const show = (...nexora: GatewayRecord[]) => (account.value = { nexora } as AccountRecord);

const answer = (gMacaddr: string, result = 'Succeed') => {
  const asked = sentPayloads().find(({ gId }) => gId === `id-${gMacaddr}`);
  // A success repeats the unit and thresholds that were sent, as the handler stores those of the
  // reply. A refusal brings none.
  const message = result === 'Succeed' ? { ...asked, gMacaddr, result } : { gMacaddr, result };
  hear('editRUnit-res', message);
};

// From inches, 0.5 becomes 12.7 and is rounded to 13; 6 would be 152 and is cut to the maximum of
// 150. To inches, 200 mm is cut to 6. A missing unit counts as mm, and missing thresholds are sent
// as the defaults.
it.each([
  ['mm', 'inch', [0.5, 1], [13, 25]],
  ['mm', 'inch', [6, 5.9], [150, 150]],
  ['inch', 'mm', [10, 150], [0.39, 5.91]],
  ['inch', undefined, [0, 5], [0, 0.2]],
  ['inch', 'mm', [200, undefined], [6, 0.12]],
  ['mm', 'inch', [undefined, undefined], [3, 3]],
] as const)('converts thresholds to %s from %s: %j', (to, from, [rainP, rainF], converted) => {
  show(gateway('A', from, [rainP, rainF]));
  changeRainUnit(to);
  expect(sentPayloads()[0]).toMatchObject({ rUnit: to, tRain: [{ rainP: converted[0], rainF: converted[1] }] });
});

it('converts each gateway from its own unit and leaves alone those that have the new one', () => {
  show(gateway('A', 'mm', [25, 50]), gateway('B', 'inch', [1, 2]), gateway('C', undefined, [10, 10]));
  expect(commonRainUnit.value).toBeUndefined();
  changeRainUnit('inch');
  expect(sentPayloads().map(({ gId }) => gId)).toEqual(['id-A', 'id-C']);
  // No gateway has answered yet; the unit comes from the waiting commands.
  expect(commonRainUnit.value).toBe('inch');
  // The answers come in another order than the commands, and the one success message waits for the
  // last.
  answer('C');
  answer('A');
  expect(gateways.value.map(({ rUnit, pendravel }) => [rUnit, pendravel![0].rainP])).toEqual([
    ['inch', 0.98],
    ['inch', 1],
    ['inch', 0.39],
  ]);
  expect(titles()).toEqual([Lan.successTile]);
});

it('leaves a gateway that refuses as it was, and asks only that one again', () => {
  show(gateway('A', 'inch', [1, 2]), gateway('B', 'inch', [1, 2]));
  changeRainUnit('mm');
  answer('A');
  // B is the last to answer, but a refusal must not lead to the success message, though A has
  // changed.
  answer('B', 'gUpdateError');
  expect(titles()).toEqual([Lan.errorTitle]);
  expect(commonRainUnit.value).toBeUndefined();

  // Emptied so that the payloads below, and the one that `answer` looks up, belong to the second
  // attempt.
  sent.splice(0);
  changeRainUnit('mm');
  expect(sentPayloads()).toMatchObject([{ gId: 'id-B', tRain: [{ rainP: 25, rainF: 51 }] }]);
  answer('B');
  expect(commonRainUnit.value).toBe('mm');
});

it('returns to the confirmed unit when no gateway answers, with one word about it', () => {
  show(gateway('A', 'mm'), gateway('B', 'mm'));
  changeRainUnit('inch');
  expect(commonRainUnit.value).toBe('inch');
  // Both commands time out here. The first stays silent because the other is still awaited.
  vi.advanceTimersByTime(10_000);
  expect(commonRainUnit.value).toBe('mm');
  expect(titles()).toEqual([Lan.errorTitle]);
});
