import { computed } from 'vue';
import { canBeShared } from '@/app/garden/capabilities';
import { checkedForm, type CheckedForm } from '@/app/input/checked-form';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { phoneOffline, refused } from '@/app/link/guards';
import { tellWithReason } from '@/app/link/refusals';
import { mainState } from '@/app/screen/main-state';
import { closePanel, openPanel } from '@/app/screen/panels';
import { ask, askToRemove, okPopUp, openPopUp } from '@/app/screen/pop-ups';
import { fillIn } from '@/i18n/fill-in';
import type { Commands } from '@/protocol/commands';
import type { ServerEvents } from '@/protocol/events';
import type { InviteeEntry } from '@/protocol/users';
import { account, gateways, invitees, user } from '@/services/account';
import { session } from '@/services/session';
import { Lan, language, words } from '@/services/texts';
import { onClientStatusChanged } from './inviter';

export const shareableGateways = computed(() => gateways.value.filter(canBeShared));

const selected = mainState(() => ({ email: '' }));

/** The invitee whose panel is open. */
export const selectedInvitee = computed(() => inviteeOf(selected.email));

export function openInvitee({ email }: InviteeEntry): void {
  selected.email = email;
  openPanel('editInvitee');
}

export async function resendInvitation({ email }: InviteeEntry): Promise<void> {
  if (!(await ask(Lan.note, Lan.editInvitee4)) || refused(phoneOffline)) return;
  sendSocketCmd('addInvitee', {
    userId: session.get('userId'),
    email: email.trim().toLowerCase(),
    ownerUserName: user.value.username ?? '',
    status: 'Invited',
    flag: 'update',
    lan: language.value,
  });
}

export const cancelInvitation = (invitee: InviteeEntry) =>
  changeStatus(invitee, 'Cancelled', Lan.editInvitee5, askToRemove);
export const disableInvitee = (invitee: InviteeEntry) => changeStatus(invitee, 'Disabled', Lan.editInvitee1);
export const enableInvitee = (invitee: InviteeEntry) => changeStatus(invitee, 'Accepted', Lan.editInvitee2);
export const deleteInvitee = (invitee: InviteeEntry) => changeStatus(invitee, 'Deleted', Lan.editInvitee3, askToRemove);

type NewStatus = Commands['changeInviteeStatus']['status'];

async function changeStatus(
  { email }: InviteeEntry,
  status: NewStatus,
  question: string,
  askIfSure = ask,
): Promise<void> {
  if (!(await askIfSure(Lan.note, question)) || refused(phoneOffline)) return;
  const username = session.get('userName');
  sendSocketCmd('changeInviteeStatus', { invitee: email.trim(), username, status, lan: language.value });
}

export interface SelectGatewaysProps {
  form: CheckedForm<{ ticked: string[] }>;
  close: (confirmed?: boolean) => void;
}

/** Whether there is anything to choose: a single gateway may be a new one, which isn't shared yet. */
export const canChooseGateways = ({ status, gList }: InviteeEntry): boolean =>
  (status === 'Invited' || status === 'Accepted') &&
  (gateways.value.length > 1 || shareableGateways.value.some(({ macaddr }) => !gList.includes(macaddr)));

/** Lets the owner choose which gateways an invitee sees. */
export async function editInviteeGateways({ email, gList }: InviteeEntry): Promise<void> {
  const form = gatewayForm(gList.split(','));
  if (!(await openPopUp('select-gateways', { form }).closed)) return;
  const chosen = form.fields.ticked.join(',');
  if (chosen !== gList && !refused(phoneOffline)) sendSocketCmd('updateInviteeGlist', { email, gList: chosen });
}

const gatewayForm = (shared: string[]) =>
  checkedForm({ ticked: idsOf(shareableGateways.value).filter((id) => shared.includes(id)) }, ({ ticked }) => ({
    ticked: ticked.length ? undefined : Lan.inviteText4,
  }));

export const idsOf = (records: { macaddr: string }[]): string[] => records.map(({ macaddr }) => macaddr);

export function onAddInviteeRes({ result, errMsg }: ServerEvents['addInvitee-res'], sent?: Sent<'addInvitee'>): void {
  if (!sent || refusedBy(result, errMsg)) return;
  const { payload } = sent;
  const known = inviteeOf(payload.email);
  if (known) known.status = 'Invited';
  else if (payload.flag === 'add' && account.value) {
    const { email, gList } = payload;
    account.value.invitee = [...invitees.value, { email, status: 'Invited', gList }];
  }
  if (payload.flag === 'add') closePanel('invite');
  else closePanelOf(payload.email);
  okPopUp(Lan.successTile, Lan.editInvitee8);
}

/**
 * Answers two kinds of commands: owners change the status of an invitee, and invitees and contractors (`who`) their own
 * status at an owner.
 */
export function onChangeInviteeStatusRes(
  { result, errMsg }: ServerEvents['changeInviteeStatus-res'],
  sent?: Sent<'changeInviteeStatus'>,
): void {
  if (!sent || refusedBy(result, errMsg)) return;
  const { payload } = sent;
  if ('who' in payload) onClientStatusChanged(payload);
  else onInviteeStatusChanged(payload.invitee, payload.status);
}

function onInviteeStatusChanged(email: string, status: NewStatus): void {
  const invitee = inviteeOf(email);
  closePanelOf(email);
  if (status !== 'Deleted' && invitee) invitee.status = status;
  if (status === 'Deleted' && account.value) {
    account.value.invitee = invitees.value.filter((entry) => entry !== invitee);
  }
  const text = status === 'Deleted' ? `${Lan.editInvitee6}\n\n${noteOfContact(email)}` : Lan.editInvitee7;
  okPopUp(Lan.successTile, text.trim());
}

/** Names the gateways that tell somebody of faults, whether he is an invitee or not. */
function noteOfContact(email: string): string {
  const telling = gateways.value.filter(({ email2, email3 }) => [email2, email3].some((one) => isSame(one, email)));
  const names = telling.map(({ name }) => name).join(', ');
  return names && fillIn(words.contactRemains, { name: email, gateways: names, page: Lan.faea });
}

export function onUpdateInviteeGlistRes(
  { result, errMsg }: ServerEvents['updateInviteeGlist-res'],
  sent?: Sent<'updateInviteeGlist'>,
): void {
  if (!sent || refusedBy(result, errMsg)) return;
  const invitee = inviteeOf(sent.payload.email);
  if (invitee) invitee.gList = sent.payload.gList;
  okPopUp(Lan.successTile, Lan.gListUpdate);
}

function refusedBy(result: string, errMsg?: string): boolean {
  if (result === 'Succeed') return false;
  tellWithReason(Lan.operFailed, errMsg);
  return true;
}

export const inviteeOf = (email: string): InviteeEntry | undefined =>
  invitees.value.find((invitee) => isSame(invitee.email, email));

const isSame = (one: string | undefined, other: string): boolean => one?.toLowerCase() === other.toLowerCase();

/** Closes the panel only if it still shows this invitee: the answer may be late. */
function closePanelOf(email: string): void {
  if (selectedInvitee.value === inviteeOf(email)) closePanel('editInvitee');
}
