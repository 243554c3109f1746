import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { forgetAwaited } from '@/app/commands';
import { dispatch } from '@/app/link';
import { popUps } from '@/app/pop-ups';
import type { Switchboard } from '@/app/switchboard';
import { Lan, language } from '@/services/authentication';
import { user } from '@/services/nexora';
import { session } from '@/services/session';
import { changeLan, onChangeLanRes } from './language';
import { changePushSwitch, isTold, onSetPushEnabledRes, onSetPushSwitchRes } from './notification-switches';
import { changeUserPara, onChangeUserParaRes, userParameter } from './user-parameters';

const emitted = vi.hoisted(() => [] as unknown[][]);

vi.mock('@/services/socket', () => ({
  linked: { value: true },
  emit: (...command: unknown[]) => emitted.push(command),
  withdraw: () => {},
  renewLink: () => {},
}));
vi.mock('@/phone/files', () => ({ writeSetting: async () => {} }));

const switchboard = {
  'changeUserPara-res': onChangeUserParaRes,
  'changeLan-res': onChangeLanRes,
  'setPushEnabled-res': onSetPushEnabledRes,
  'setPushSwitch-res': onSetPushSwitchRes,
} as unknown as Switchboard;

beforeEach(() => {
  vi.useFakeTimers();
  user.value = {};
});
afterEach(() => {
  forgetAwaited();
  popUps.splice(0);
  emitted.splice(0);
  vi.useRealTimers();
});

it('sends the first choice of a clock even if it is what shows, and no choice twice', () => {
  changeUserPara('tfm', false);
  dispatch(switchboard, 'changeUserPara-res', { result: 'Succeed', item: 'tfm' });
  changeUserPara('tfm', false);
  expect(emitted).toHaveLength(1);
});

it('keeps a refusal of in-app messages for the next device list, too', () => {
  changeUserPara('iam', true);
  expect(user.value.iam).toBeUndefined();
  dispatch(switchboard, 'changeUserPara-res', { result: 'Succeed', item: 'iam' });
  expect([user.value.iam, session.get('iam')]).toEqual([true, 'true']);
});

it.each([
  ['clock', () => changeUserPara('tfm', true), 'changeUserPara-res', () => userParameter('tfm'), false],
  ['battery switch', () => changePushSwitch('pStc', false), 'setPushEnabled-res', () => isTold('pStc'), true],
  ['frost switch', () => changePushSwitch('fStc', false), 'setPushSwitch-res', () => isTold('fStc'), true],
] as const)('shows the new state of the %s at once, and the old one after a refusal or silence', (...[, ...row]) => {
  const [change, event, shown, confirmed] = row;
  change();
  expect(shown()).toBe(!confirmed);
  dispatch(switchboard, event, { result: 'uUpdateError' });
  expect(shown()).toBe(confirmed);
  expect(popUps.at(-1)?.props).toMatchObject({ title: Lan.errorTitle, text: Lan.timeout });

  change();
  vi.advanceTimersByTime(10_000);
  expect(shown()).toBe(confirmed);
});

it('takes no field name from the server', () => {
  changePushSwitch('fStc', false);
  dispatch(switchboard, 'setPushSwitch-res', { result: 'Succeed', flag: 'volU', value: true } as never);
  dispatch(switchboard, 'changeUserPara-res', { result: 'Succeed', item: 'email' } as never);
  expect(user.value).toEqual({});
});

it('takes the late answer about one setting for no other', () => {
  changeUserPara('tfm', true);
  vi.advanceTimersByTime(10_000);
  changeUserPara('iam', true);
  dispatch(switchboard, 'changeUserPara-res', { result: 'Succeed', item: 'tfm' });
  expect(user.value).toEqual({ tfm: true });
});

it('stays in the new language although the server refuses it', async () => {
  changeLan('de');
  await vi.waitFor(() => expect(language.value).toBe('de'));
  dispatch(switchboard, 'changeLan-res', { result: 'uUpdateError' });
  expect(popUps.at(-1)?.props.text).toBe(Lan.timeout);
  expect(language.value).toBe('de');
});
