import { computed } from 'vue';
import { sendSocketCmd } from '@/app/link/commands';
import { phoneOffline, refused } from '@/app/link/guards';
import { mainState } from '@/app/screen/main-state';
import { closePanel, openPanel } from '@/app/screen/panels';
import { askToRemove, errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { withCode } from '@/app/values/sentence';
import { remember } from '@/phone/memory';
import type { ServerEvents } from '@/protocol/events';
import type { NotificationRecord } from '@/protocol/history';
import { owner } from '@/services/account';
import { isInviteeSession, session } from '@/services/session';
import { Lan } from '@/services/texts';

/** The kinds of notifications to choose from, in the order of the list; "0" is every kind. */
export const notificationKinds = [
  ['0', 'all'],
  ['1', 'wOnNoti'],
  ['2', 'wOffNoti'],
  ['3', 'rsNoti'],
  ['10', 'tsNoti'],
  ['4', 'gOfflineNoti'],
  ['5', 'tOfflineNoti'],
  ['6', 'batteryLowNoti'],
  ['7', 'freezeNoti'],
  ['11', 'safpNoti'],
  ['8', 'faultNoti'],
  ['9', 'cLcpNoti'],
] as const;

/** The colours of notifications about a fault, or about what may lead to one: a lost link, a low battery, frost. */
export const troubleTones: Partial<Record<NotificationRecord['type'], 'danger' | 'warning'>> = {
  4: 'warning',
  5: 'warning',
  6: 'warning',
  7: 'warning',
  8: 'danger',
};

/** What was sent to the user in the past 14 days, and how it is looked at. */
export const notifications = mainState(() => ({
  /** Newest first. */
  records: [] as NotificationRecord[],
  /** "acs" shows the oldest first. */
  order: localStorage.getItem('notiOrder') || 'desc',
  type: '0',
}));

export const shownNotifications = computed(() => {
  const { records, order, type } = notifications;
  const chosen = records.filter((one) => type === '0' || String(one.type) === type);
  return order === 'acs' ? chosen.reverse() : chosen;
});

/** Fetches the notifications; their panel opens when there are any. */
export function fetchNotifications(): void {
  if (refused(phoneOffline)) return;
  sendSocketCmd('getNotifications', { username: receiver().trim() });
}

export function onGetNotificationsRes({ result, record }: ServerEvents['getNotifications-res']): void {
  if (result === 'Succeed' && record?.length) {
    notifications.records = record;
    notifications.type = kindToShow();
    openPanel('notification');
  } else if (result === 'Succeed' || result === 'uNotFound') {
    okPopUp(Lan.note, Lan.noNoti);
  } else {
    errorPopUp(Lan.errorTitle, Lan.errNoti);
  }
}

/** The kind that the user chose last, or every kind if there are no notifications of that one. */
function kindToShow(): string {
  const chosen = localStorage.getItem('notiType') ?? '0';
  return notifications.records.some(({ type }) => String(type) === chosen) ? chosen : '0';
}

export function reverseNotifications(): void {
  notifications.order = notifications.order === 'acs' ? 'desc' : 'acs';
  remember('notiOrder', notifications.order);
}

export function chooseNotificationKind(type: string): void {
  notifications.type = type;
  remember('notiType', type);
}

export async function deleteNotifications(): Promise<void> {
  if (!(await askToRemove(Lan.note, Lan.deleteNoti)) || refused(phoneOffline)) return;
  sendSocketCmd('deleteNotifications', { username: receiver() });
}

export function onDeleteNotificationsRes({ result, info }: ServerEvents['deleteNotifications-res']): void {
  if (result !== 'Succeed') {
    errorPopUp(Lan.errorTitle, info ? withCode(Lan.ofailtry, info) : Lan.ofailtry);
    return;
  }
  notifications.records = [];
  okPopUp(Lan.note, Lan.osucceed);
  closePanel('notification');
}

/** The name under which the server keeps the notifications. An invitee's begins with that of the gateways' owner. */
function receiver(): string {
  const name = session.get('userName');
  return isInviteeSession() ? `${owner.value?.username ?? ''}#${name}` : name;
}
