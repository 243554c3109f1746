import { abilities } from '@/app/garden/capabilities';
import { checkedForm } from '@/app/input/checked-form';
import { sentEmail } from '@/app/input/checks';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { closeForm } from '@/app/screen/forms';
import { errorPopUp, openPopUp, type PopUp } from '@/app/screen/pop-ups';
import { isEmailAddress } from '@/app/values/text-shapes';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { GatewayRecord } from '@/protocol/records';
import { gatewayOf, invitees } from '@/services/account';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';

export interface AlertEmailsProps {
  macaddr: string;
  close: () => void;
}

/** Two further e-mail addresses that are told about faults at a gateway. */
export interface Contacts {
  email2: string;
  email3: string;
}

export const contactsOf = ({ email2 = '', email3 = '' }: GatewayRecord): Contacts => ({ email2, email3 });

export const editAlertEmails = ({ macaddr }: GatewayRecord): PopUp => openPopUp('alert-emails', { macaddr }, macaddr);

export const alertEmailForm = (contacts: Contacts) =>
  checkedForm(contacts, ({ email2, email3 }) => {
    const known = [session.get('email'), ...invitees.value.map(({ email }) => email)];
    return { email2: problemOf(email2, 2, known), email3: problemOf(email3, 3, [...known, email2]) };
  });

function problemOf(typed: string, place: number, others: string[]): string | undefined {
  const email = typed.trim();
  if (!email) return undefined;
  if (!isEmailAddress(email) || email.length > abilities.alertEmailLength) return `${Lan.invalidAlertE} ${place}`;
  return others.some((other) => sentEmail(other) === sentEmail(email)) ? Lan.duplicatedEmail : undefined;
}

/** The pop-up stays until the server has the addresses. */
export function saveAlertEmails(gateway: GatewayRecord, typed: Contacts): void {
  const stored = contactsOf(gateway);
  const [email2, email3] = [typed.email2.trim(), typed.email3.trim()];
  if (email2 === stored.email2 && email3 === stored.email3) return closeForm('alert-emails', gateway.macaddr);
  if (refused(phoneOffline, ownerNotFollowed)) return;
  const userId = session.get('ownerId');
  sendSocketCmd('saveAlarmEmail', { gId: gateway._id, email2, email3, userId }, { about: gateway.macaddr });
}

export function onSaveAlarmEmailRes(
  { result, info }: ServerEvents['saveAlarmEmail-res'],
  sent?: Sent<'saveAlarmEmail'>,
): void {
  if (!sent) return;
  if (result !== 'Succeed') return void errorPopUp(Lan.errorTitle, info || Lan.ofailtry);
  const { email2, email3 } = sent.payload;
  change(gatewayOf(sent.about), { email2, email3 });
  closeForm('alert-emails', sent.about);
}
