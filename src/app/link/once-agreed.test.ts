import { expect, it } from 'vitest';
import { device, gateway, keepTree, LAWN } from '@fixtures/garden';
import { answer, texts } from '@fixtures/pop-ups';
import { settled } from '@fixtures/time';
import { onceAgreed } from './once-agreed';

it('asks each question once', async () => {
  keepTree(gateway([device()]));
  let sent = 0;
  void onceAgreed(LAWN, (_, isAgreed) => {
    if (isAgreed('Late?') && isAgreed('') && isAgreed('Long?')) sent++;
  });
  await answer(true);
  expect([texts(), sent]).toEqual([['Long?'], 0]);
  await answer(true);
  await settled();
  expect([texts(), sent]).toEqual([[], 1]);
});
