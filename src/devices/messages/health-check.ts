import { sendSocketCmd } from '@/app/link/commands';
import { phoneOffline, refused } from '@/app/link/guards';
import { errorPopUp } from '@/app/screen/pop-ups';
import { openInBrowser } from '@/phone/browser';
import type { ServerEvents } from '@/protocol/events';
import { owner } from '@/services/account';
import { isInviteeSession, session } from '@/services/session';
import { isOwnWebSite, settings } from '@/services/settings';
import { Lan } from '@/services/texts';

/** Opens the web page with the link, signal and battery of all devices over the past 14 days. */
export function openHealthCheck(): void {
  if (refused(phoneOffline)) return;
  const username = isInviteeSession() ? (owner.value?.username ?? '') : session.get('userName');
  sendSocketCmd('getHealthCheckToken', { username: username.trim() });
}

export function onGetHealthCheckTokenRes({ result, token }: ServerEvents['getHealthCheckToken-res']): void {
  if (result === 'Succeed' && token && isOwnWebSite()) {
    void openInBrowser(`${settings.webSite}/health/auth?token=${encodeURIComponent(token)}`);
  } else {
    errorPopUp(Lan.errorTitle, Lan.ofailtry);
  }
}
