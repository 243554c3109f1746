/*
 * Sends commands through a test garden and checks what the phones hear and what changes in the
 * records. Each test makes its own garden, and the worlds are ended after each.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { testGarden } from '@fixtures/cloud-garden';
import { endWorlds } from '../world.ts';

afterEach(endWorlds);

test('a gateway without a time zone gets one from its place, or from its user', () => {
  const { at, send, heard, othersHeard } = testGarden();
  Object.assign(at.gateway, { rawOffset: null, coord: [13.4, 52.5] });
  send('nexoraLocalTime', JSON.stringify(at.gateway));
  expect(at.gateway.rawOffset).toBe(3600);

  // Without coordinates the place can't tell the zone, so the first request makes the cloud ask
  // and the second brings the user's answer.
  Object.assign(at.gateway, { rawOffset: null, coord: undefined });
  send('nexoraLocalTime', JSON.stringify(at.gateway));
  send('nexoraLocalTime', JSON.stringify({ ...at.gateway, rawOffset: -18000, dstOffset: 0 }));
  expect(at.gateway.rawOffset).toBe(-18000);
  expect(heard('result', 'rawOffset')).toEqual([
    '0 nexoraLocalTime-res Succeed 3600',
    '0 inputLocalTime2',
    '0 nexoraLocalTime-res Succeed -18000',
  ]);
  // The account's other phones hear nothing of this exchange.
  expect(othersHeard()).toEqual([]);
});

test('a test can have a command refused, and a reply lost', () => {
  const { at, send, heard } = testGarden();
  const { refusing, losing } = at.world.traffic;
  refusing.set('nexoraLocalTime', 'gUpdateError');
  losing.add('getAllDevices');
  // Both settings are used up by the first round: its refusal is heard and its tree is lost. The
  // second round is answered normally, which makes three results, not four.
  for (let times = 0; times < 2; times++) {
    send('nexoraLocalTime', JSON.stringify(at.gateway));
    send('getAllDevices', undefined);
  }
  expect(heard('result')).toEqual([
    '0 nexoraLocalTime-res gUpdateError',
    '0 nexoraLocalTime-res Succeed',
    '0 getAllDevices-res',
  ]);
});

test('nobody reaches the gateways of another account', () => {
  const mine = testGarden();
  const theirs = testGarden();
  mine.send('nexoraLocalTime', JSON.stringify({ ...theirs.at.gateway, rawOffset: 3600 }));
  expect(mine.heard('result')).toEqual(['0 nexoraLocalTime-res gNotMatch']);
  expect(theirs.at.gateway.rawOffset).toBe(0);
});

test('a command without an answer is told once', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  const { send } = testGarden();
  // The cast gets a name past the type check that no answer has.
  send('nothing' as 'getAllDevices', undefined);
  send('nothing' as 'getAllDevices', undefined);
  expect(warn).toHaveBeenCalledOnce();
});
