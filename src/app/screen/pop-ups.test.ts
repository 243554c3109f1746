import { expect, it } from 'vitest';
import { answer, texts } from '@fixtures/pop-ups';
import { errorPopUp } from './pop-ups';

it('whoever closes a notice has read all that say the same', async () => {
  for (const text of ['Offline', 'Battery low', 'Offline', 'Offline']) errorPopUp('Error', text);
  await answer();
  expect(texts()).toEqual(['Battery low']);
});

it('a notice that is taken back leaves those that say the same for other reasons', async () => {
  const [first] = [errorPopUp('Error', 'Timeout'), errorPopUp('Error', 'Timeout')];
  first.close();
  await first.closed;
  expect(texts()).toEqual(['Timeout']);
});
