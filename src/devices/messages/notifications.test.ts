import { beforeEach, expect, it, vi } from 'vitest';
import { texts } from '@fixtures/pop-ups';
import { sendSocketCmd } from '@/app/link/commands';
import { resetMainState } from '@/app/screen/main-state';
import { showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import type { NotificationRecord } from '@/protocol/history';
import { owner } from '@/services/account';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';
import {
  chooseNotificationKind,
  deleteNotifications,
  fetchNotifications,
  notifications,
  onDeleteNotificationsRes,
  onGetNotificationsRes,
  reverseNotifications,
  shownNotifications,
} from './notifications';

vi.mock('@/app/link/commands');

const record = (['2', '1', '5', '1'] as const).map(
  (type, index) => ({ type, head: `${index}` }) as unknown as NotificationRecord,
);
const heads = () => shownNotifications.value.map(({ head }) => head).join('');

beforeEach(() => {
  vi.mocked(sendSocketCmd).mockClear();
  showDeviceList();
});

it('notifications keep the order and the kind that the user chose', () => {
  onGetNotificationsRes({ result: 'Succeed', record });
  expect([shownPanel.value, heads()]).toEqual(['notification', '0123']);
  chooseNotificationKind('1');
  reverseNotifications();
  expect(heads()).toBe('31');

  resetMainState();
  onGetNotificationsRes({ result: 'Succeed', record });
  expect(heads()).toBe('31');
  reverseNotifications();
  chooseNotificationKind('0');
  expect(heads()).toBe('0123');
});

it('notifications open with every kind where there are none of the chosen one, which stays chosen for the next time', () => {
  chooseNotificationKind('8');
  onGetNotificationsRes({ result: 'Succeed', record });
  expect(heads()).toBe('0123');
  onGetNotificationsRes({ result: 'Succeed', record: [{ ...record[0], type: '8' } as never, ...record] });
  expect(heads()).toBe('0');
  chooseNotificationKind('0');
});

it('an answer without notifications opens no panel, and keeps what was shown before', () => {
  notifications.records = record;
  onGetNotificationsRes({ result: 'Succeed', record: [] });
  onGetNotificationsRes({ result: 'uNotFound' });
  onGetNotificationsRes({ result: 'tFindError' });
  expect(texts()).toEqual([Lan.noNoti, Lan.noNoti, Lan.errNoti]);
  expect([shownPanel.value, heads()]).toEqual(['deviceList', '0123']);
});

it('a deletion that fails leaves the list, and says why', () => {
  onGetNotificationsRes({ result: 'Succeed', record });
  onDeleteNotificationsRes({ result: 'tFindError', info: 'busy' });
  expect([texts(), shownPanel.value, heads()]).toEqual([
    ['Operation failed! Please try again (busy).'],
    'notification',
    '0123',
  ]);
  onDeleteNotificationsRes({ result: 'Succeed' });
  expect([shownPanel.value, heads()]).toEqual(['deviceList', '']);
});

it('an invitee asks for those of the viewed owner', async () => {
  session.set('userName', 'robin@example.com ');
  fetchNotifications();
  session.set('inviteeLogin', true);
  owner.value = { userId: '1', username: 'meadow', name: 'Meadow', status: 'Accepted' };
  fetchNotifications();
  const deleted = deleteNotifications();
  popUps[0].close(true);
  await deleted;
  expect(vi.mocked(sendSocketCmd).mock.calls).toEqual([
    ['getNotifications', { username: 'robin@example.com' }],
    ['getNotifications', { username: 'meadow#robin@example.com' }],
    ['deleteNotifications', { username: 'meadow#robin@example.com ' }],
  ]);
  session.remove('inviteeLogin', 'userName');
});
