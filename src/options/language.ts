import { sendSocketCmd } from '@/app/link/commands';
import { phoneOffline, refused, tellOffline } from '@/app/link/guards';
import { errorPopUp } from '@/app/screen/pop-ups';
import type { ServerEvents } from '@/protocol/events';
import type { Language } from '@/protocol/languages';
import type { Flag } from '@/protocol/messages';
import { setPreference } from '@/services/preferences';
import { session } from '@/services/session';
import { Lan, setLanguage } from '@/services/texts';

/** Changes the language here at once and for the next start, and tells the server, which writes to the user in it. */
export function changeLanguage(lan: Language): void {
  if (refused(phoneOffline)) return;
  setLanguage(lan).catch(tellOffline);
  void setPreference('brimvelLan', lan);
  sendSocketCmd('changeLan', {
    inviteeFlag: session.get('inviteeLogin') as Flag,
    userId: session.get('userId'),
    lan,
    ownerId: session.get('ownerId'),
  });
}

/** The phone keeps its new language even if the server did not take it. */
export function onChangeLanRes({ result }: ServerEvents['changeLan-res']): void {
  if (result !== 'Succeed') errorPopUp(Lan.errorTitle, Lan.timeout);
}
