/*
 * Follows a setting from the user's choice to the record: the editor or `change…` function checks
 * it, a socket command goes out, and the server's reply is played in with `hear`. A record changes
 * only when a reply says 'Succeed'; until then `parameter` shows the awaited value on top of it.
 * Parameters, the button's settings and an extender's light are taken through this path, with
 * refusals before sending and after it. Each test starts from a fresh tree with one gateway, one
 * device and one extender.
 */
import { beforeEach, expect, it } from 'vitest';
import { device, GATEWAY, gateway, home, keepTree, LAWN, lawn } from '@fixtures/garden';
import { answer, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { lastPayload, sentCommands } from '@fixtures/socket';
import type { TextQuestion } from '@/app/input/ask-for-text';
import { popUps } from '@/app/screen/pop-ups';
import type { EndDeviceRecord, ExtenderRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import { changeOfflineStop, changeSkippedPorts, editParameter, parameter } from './device-parameters';
import { changeExtenderLight } from './extender-light';
import { editButtonDuration, editButtonLockout } from './manual-button';

const address = { gMacaddr: GATEWAY, tMacaddr: LAWN };

beforeEach(() => {
  const extender = { macaddr: 'E1', name: 'Extender', status: 'Connected', ec: true, enc: true } as ExtenderRecord;
  keepTree(gateway([device({ safeDur: 60 })], { _id: 'home', ext: [extender] }));
});

// While the command is awaited, `parameter` reads 3 from its payload and the record still has no
// `ltsp`. The refusal ends the wait, so the old value shows again without anything to undo in the
// record.
it('shows a choice at once, and the old one again after a refusal', () => {
  changeSkippedPorts(home(), lawn(), 3);
  expect([parameter(lawn(), 'ltsp'), lawn().ltsp]).toEqual([3, undefined]);
  hear('editPnp-res', { ...address, result: 'tUpdateError', field: 'ltsp' });
  expect([parameter(lawn(), 'ltsp'), told()]).toEqual([undefined, `${Lan.add_pn_err_5}tUpdateError`]);

  changeOfflineStop(home(), lawn(), true);
  hear('editPnp-res', { ...address, result: 'Succeed', field: 'disOw', value: true });
  expect(lawn().disOw).toBe(true);
});

// No command was sent here, so these replies stand for changes made elsewhere. `tf` is among the
// known parameters and is stored; `macaddr` isn't, and storing it would make the device impossible
// to find by its address.
it('stores only parameters, whoever has changed them', () => {
  hear('editPnp-res', { ...address, result: 'Succeed', field: 'tf', value: 900 });
  hear('editPnp-res', { ...address, result: 'Succeed', field: 'macaddr', value: 'X' });
  expect(lawn()).toMatchObject({ tf: 900, macaddr: LAWN });
  expect(popUps).toEqual([]);
});

// 1200 seconds are shown as 20 minutes, and the typed 15 goes out as 15 × 60 = 900. The editor's
// promise isn't awaited, as it settles only after the answer given below it.
it('keeps the time between two measurements in seconds, and asks for minutes', async () => {
  lawn().tf = 1200;
  void editParameter(lawn(), 'tf');
  expect((popUps[0].props.question as TextQuestion).text).toBe('20');
  await answer('15');
  expect(lastPayload('editPnp')).toMatchObject({ field: 'tf', value: 900 });
  hear('editPnp-res', { ...address, result: 'Succeed', field: 'tf', value: 900 });
  expect(lawn().tf).toBe(900);
});

// The refusal must come before sending: the list of commands stays empty and the user is told the
// reason.
it.each<[Partial<EndDeviceRecord>, string]>([
  [{ status: 'Not connected' }, Lan.tOfflineMsg],
  [{ onDurSec: 20, total: 1 }, Lan.stopW],
  [{ total: -1 }, Lan.stopW],
])('sends no parameter to a device that can’t take it: %j', (fields, refusal) => {
  changeSkippedPorts(home(), Object.assign(lawn(), fields), 2);
  expect([sentCommands(), told()]).toEqual([[], refusal]);
});

// The accepted range is 1 to 1439, one minute short of a day. A comma counts as a decimal sign, so
// '1,000' is refused as a fraction and not read as a thousand. Full-width digits and surrounding
// spaces are accepted.
it.each([
  ['', 'editSafeDurErr1'],
  ['0', 'editSafeDurErr1'],
  ['ten', 'editSafeDurErr1'],
  ['-5', 'editSafeDurErr2'],
  ['1440', 'editSafeDurErr3'],
  ['12.5', 'editSafeDurErr4'],
  ['12,5', 'editSafeDurErr4'],
  ['1,000', 'editSafeDurErr4'],
  ['1439', undefined],
  [' ３０ ', undefined],
] as const)('takes whole minutes of a day as the longest watering by hand: "%s"', (typed, problem) => {
  // The check is called on the open question itself, so no answer is given and nothing is sent.
  void editButtonDuration(lawn());
  const found = (popUps[0].props.question as TextQuestion).check(typed);
  if (problem) expect(found).toContain(Lan[problem].trim());
  else expect(found).toBeUndefined();
});

// The first answer, 60, equals the stored value and sends nothing. The second is refused because
// the device waters. With `wFlag` 1 the same running watering no longer stands in the way, and 45
// is stored once the reply agrees.
it('changes the longest watering by hand, but not during one', async () => {
  void editButtonDuration(lawn());
  await answer('60');
  Object.assign(lawn(), { total: -1, wFlag: 0 });
  void editButtonDuration(lawn());
  await answer('45');
  expect([sentCommands(), told()]).toEqual([[], Lan.stopW]);
  // The water runs until a volume is reached.
  lawn().wFlag = 1;
  void editButtonDuration(lawn());
  await answer('45');
  hear('editSafeDur-res', { ...address, result: 'Succeed' });
  expect(lawn().safeDur).toBe(45);
});

// The choice 0 must be sent as a value, not taken for a missing answer. The reply names neither
// gateway nor device, yet the gateway has to end up as not connected, and `cls` stays unset.
it('locks the button of a device, and learns that its gateway is offline', async () => {
  void editButtonLockout(lawn());
  await answer(0);
  expect(lastPayload('editChildLock')).toMatchObject({ gId: 'home', cls: 0 });
  hear('editChildLock-res', { result: 'gOffline' });
  expect([lawn().cls, home().status, told()]).toEqual([undefined, 'Not connected', Lan.gOfflineMsg]);
});

// The refused `ec` leaves the light as it was. The reply about `enc` answers no command sent here
// and is still stored. Once the extender is out of reach a change is refused before sending, which
// is why 'editExt' is listed only once.
it('changes the light of an extender once that has agreed', () => {
  const [extender] = home().ext!;
  changeExtenderLight(home(), extender, { field: 'ec', value: false });
  hear('editExt-res', { result: 'eUpdateError', gMacaddr: GATEWAY, tMacaddr: 'E1', field: 'ec', value: false });
  expect(extender.ec).toBe(true);
  hear('editExt-res', { result: 'Succeed', gMacaddr: GATEWAY, tMacaddr: 'E1', field: 'enc', value: false });
  expect(extender.enc).toBe(false);
  extender.status = 'Not available';
  changeExtenderLight(home(), extender, { field: 'ec', value: false });
  expect([sentCommands(), told()]).toEqual([['editExt'], Lan.extOfflineMsg]);
});
