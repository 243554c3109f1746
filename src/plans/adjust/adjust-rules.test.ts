/*
 * Checks the arithmetic of adjustments on bare slots: how far an offset may go, what length it
 * gives, and whether `baseLength` undoes it.
 */
import { expect, it, test } from 'vitest';
import { adjustedLength, baseLength, offsetLimits } from './adjust-rules';

const at = (H: number, M: number, D: number, S = 0) => ({ start: H * 3600 + M * 60, length: D * 60 + S });
const [byMinute, byPercent] = [false, true];

// A slot of 40 minutes at 23:00 has 19 minutes left until 23:59. It can't double, so 19 is its
// limit; by percent, 1199 of 2400 seconds give 49.
test.each([
  ['two slots', [at(6, 0, 10), at(7, 0, 30)], byMinute, false, -9, 30],
  ['two slots', [at(6, 0, 10), at(7, 0, 30)], byPercent, false, -90, 200],
  ['a late slot', [at(23, 0, 40)], byMinute, false, -39, 19],
  ['a late slot', [at(23, 0, 40)], byPercent, false, -97, 49],
  ['a late slot, with seconds', [at(23, 0, 40)], byPercent, true, -99, 49],
  ['30 seconds', [at(6, 0, 0, 30)], byMinute, true, 0, 0],
  ['30 seconds', [at(6, 0, 0, 30)], byPercent, true, -90, 200],
  ['one minute', [at(6, 0, 1)], byMinute, false, 0, 1],
  ['nothing left', [], byPercent, true, 0, 0],
  ['a slot that reaches the next day', [at(23, 50, 20)], byPercent, true, -99, 0],
])('%s can be adjusted (percent: %s) within limits', (_, slots, adjTy, inSeconds, floor, ceil) => {
  expect(offsetLimits(slots, adjTy, inSeconds)).toEqual({ floor, ceil });
});

// In whole minutes, 5 minutes and 10 percent make 330 seconds, cut to 300. By minutes the odd
// seconds stay: 5:20 less 5 leaves 20.
test.each([
  [at(6, 0, 1, 30), byPercent, 10, true, 99],
  [at(6, 0, 1), byPercent, 5, true, 63],
  [at(6, 0, 5), byPercent, 10, false, 300],
  [at(6, 0, 5), byMinute, 3, false, 480],
  [at(6, 0, 5, 20), byMinute, -5, true, 20],
  [at(23, 0, 40), byMinute, 30, false, 59 * 60],
])('%o, percent: %s, by %i becomes %i s', (slot, adjTy, offset, inSeconds, length) => {
  expect(adjustedLength(slot, { adjTy, offset }, inSeconds)).toBe(length);
});

it('undoes any adjustment so that the same one leads back to the stored duration', () => {
  for (const inSeconds of [true, false])
    for (const adjTy of [byMinute, byPercent])
      for (const offset of [-90, -33, -7, 7, 10, 33, 200])
        for (const minutes of [1, 7, 61, 100, 230]) {
          // Starting at 1:00, even 230 plus 200 minutes end at 8:10, so midnight never cuts a
          // length short.
          const slot = at(1, 0, minutes, inSeconds ? 17 : 0);
          const stored = adjustedLength(slot, { adjTy, offset }, inSeconds);
          if (stored < 60) continue;
          const length = baseLength(stored, { adjTy, offset }, inSeconds);
          expect(adjustedLength({ ...slot, length }, { adjTy, offset }, inSeconds)).toBe(stored);
          // Shortening can map several lengths to one: in whole minutes, 7 less 33 percent gives
          // 4, and so does 6, which is what comes back.
          if (offset > 0) expect(length).toBe(slot.length);
        }
});
