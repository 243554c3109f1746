import { checkedForm } from '@/app/input/checked-form';
import { checkName } from '@/app/input/checks';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { phoneOffline, refused } from '@/app/link/guards';
import { tellWithReason } from '@/app/link/refusals';
import { okPopUp, openPopUp } from '@/app/screen/pop-ups';
import { checkBusiness, noBusiness, sentBusiness, type BusinessFields } from '@/auth/business-profile';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { BusinessProfile, Credential } from '@/protocol/users';
import { user } from '@/services/account';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';

/** An invitee becomes a contractor ("Add"), or a contractor changes what customers see ("Edit"). */
export type BusinessAction = 'Add' | 'Edit';

export interface BusinessProfileProps {
  form: ReturnType<typeof businessProfileForm>;
  action: BusinessAction;
  close: (confirmed?: boolean) => void;
}

export async function editBusinessProfile(action: BusinessAction): Promise<void> {
  const form = businessProfileForm(action);
  if (!(await openPopUp('business-profile', { form, action }).closed) || refused(phoneOffline)) return;
  const business = sentBusiness(form.fields);
  const name = action === 'Add' ? form.fields.name.trim() : undefined;
  if (isChanged(business)) sendSocketCmd('changeBuss', { userId: session.get('userId'), ...business, name });
}

/** Only a user who becomes a contractor is asked for a name. */
export const businessProfileForm = (action: BusinessAction) =>
  checkedForm({ name: '', ...(action === 'Edit' ? fieldsOf(user.value) : noBusiness) }, (typed) => ({
    name: action === 'Add' ? checkName(typed.name) : undefined,
    ...checkBusiness(typed),
  }));

export function onChangeBussRes({ result, errMsg }: ServerEvents['changeBuss-res'], sent?: Sent<'changeBuss'>): void {
  if (!sent) return;
  if (result !== 'Succeed') {
    tellWithReason(Lan.operFailed, errMsg);
    return;
  }
  const { name, ...business } = sent.payload;
  for (const key of keys) keep(key, business[key]);
  user.value.buss = true;
  if (name === undefined) return;
  keep('name', name);
  okPopUp(Lan.successTile, Lan.editBussOk);
}

const keys = [
  'comn',
  'comw',
  'ctn',
  'cte',
  'phone',
  'area',
  'country',
  'pf',
] as const satisfies (keyof BusinessProfile)[];

/** Keeps a value in the session, too: after a reload of the page the user's record is filled from there. */
function keep(key: (typeof keys)[number] | 'name', value: string | boolean | undefined): void {
  change(user.value, { [key]: value });
  session.set(key, value);
}

const isChanged = (business: BusinessProfile): boolean =>
  keys.some((key) => (business[key] || '') !== (user.value[key] || ''));

function fieldsOf({ phone = '', ...record }: Partial<Credential>): BusinessFields {
  const [, countryCode, number] = /^\+?(\S*) (.*)$/.exec(phone) ?? [phone, '', phone];
  const { comn = '', comw = '', ctn = '', cte = '', area = '', country = '', pf } = record;
  return { comn, comw, ctn, countryCode, phone: number, cte, area, country, pf };
}
