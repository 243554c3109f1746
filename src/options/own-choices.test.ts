/*
 * Checks how the user's own settings behave between a choice and the server's answer. A choice is
 * made through the settings functions, `hear` plays the answer, and the test then reads what is
 * shown, what was sent or what the user record holds. Each test starts from an empty record, so
 * the defaults apply.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { sent } from '@fixtures/socket';
import { settled } from '@fixtures/time';
import { popUps } from '@/app/screen/pop-ups';
import { user } from '@/services/account';
import { session } from '@/services/session';
import { Lan, language } from '@/services/texts';
import { changeLanguage } from './language';
import { changePushSwitch, getsNotifications } from './notification-switches';
import { changeUserParameter, userParameter } from './user-parameters';

vi.mock('@/phone/files', () => import('@fixtures/settings-files'));

beforeEach(() => {
  user.value = {};
});

it('sends the first choice of a clock even if it is what shows, and no choice twice', () => {
  changeUserParameter('tfm', false);
  hear('changeUserPara-res', { result: 'Succeed', item: 'tfm' });
  changeUserParameter('tfm', false);
  expect(sent).toHaveLength(1);
});

// The record stays untouched until the answer comes; then it holds a boolean and the session the
// same value as text.
it('keeps a refusal of in-app messages for the next device list, too', () => {
  changeUserParameter('iam', true);
  expect(user.value.iam).toBeUndefined();
  hear('changeUserPara-res', { result: 'Succeed', item: 'iam' });
  expect([user.value.iam, session.get('iam')]).toEqual([true, 'true']);
});

it.each([
  ['clock', () => changeUserParameter('tfm', true), 'changeUserPara-res', () => userParameter('tfm'), false],
  [
    'battery switch',
    () => changePushSwitch('pStc', false),
    'setPushEnabled-res',
    () => getsNotifications('pStc'),
    true,
  ],
  ['frost switch', () => changePushSwitch('fStc', false), 'setPushSwitch-res', () => getsNotifications('fStc'), true],
] as const)('shows the new state of the %s at once, and the old one after a refusal or silence', (...[, ...row]) => {
  // For the frost switch, `confirmed` is true because an unset switch is on. Turning it off shows
  // false while the request waits, and true again after the refusal.
  const [change, event, shown, confirmed] = row;
  change();
  expect(shown()).toBe(!confirmed);
  hear(event, { result: 'uUpdateError' });
  expect(shown()).toBe(confirmed);
  expect(popUps.at(-1)?.props).toMatchObject({ title: Lan.errorTitle, text: Lan.timeout });

  // The second round gets no answer: after ten seconds the waiting choice no longer counts.
  change();
  vi.advanceTimersByTime(10_000);
  expect(shown()).toBe(confirmed);
});

it('takes no field name from the server', () => {
  changePushSwitch('fStc', false);
  hear('setPushSwitch-res', { result: 'Succeed', flag: 'volU', value: true });
  hear('changeUserPara-res', { result: 'Succeed', item: 'email' });
  expect(user.value).toEqual({});
});

// The answer names the setting but not its value, so true must come from the first request,
// although its ten seconds are over. The waiting `iam` stays unset.
it('takes the late answer about one setting for no other', () => {
  changeUserParameter('tfm', true);
  vi.advanceTimersByTime(10_000);
  changeUserParameter('iam', true);
  hear('changeUserPara-res', { result: 'Succeed', item: 'tfm' });
  expect(user.value).toEqual({ tfm: true });
});

it('stays in the new language although the server refuses it', async () => {
  changeLanguage('de');
  // The language changes asynchronously, so pending imports and promises must finish before it is
  // read.
  await vi.dynamicImportSettled();
  await settled();
  expect(language.value).toBe('de');
  hear('changeLan-res', { result: 'uUpdateError' });
  expect(told()).toBe(Lan.timeout);
  expect(language.value).toBe('de');
});
