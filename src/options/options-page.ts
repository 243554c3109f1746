import { computed } from 'vue';
import { abilities } from '@/app/garden/capabilities';
import { mainState } from '@/app/screen/main-state';
import { openPanel } from '@/app/screen/panels';
import { okPopUp, type PopUp } from '@/app/screen/pop-ups';
import { owners } from '@/auth/owner-list';
import { readAppVersion } from '@/phone/app';
import { gateways } from '@/services/account';
import { isInviteeSession } from '@/services/session';
import { Lan } from '@/services/texts';
import { shareableGateways } from './invitees';

/** The sections of the settings panel. */
export type OptionItem =
  | 'appearance' | 'inviterNotes' | 'gateway' | 'device' | 'healthDisplay' | 'alexa' | 'weatherDisplay' | 'dFormat'
  | 'tFormat' | 'fDay' | 'tUnit' | 'rUnit' | 'volUnit' | 'currency' | 'push' | 'lan' | 'profile' | 'share'
  | 'inAppMessages'; // prettier-ignore

const state = mainState(() => ({ opened: undefined as OptionItem | undefined }));

/** The section that is open; at most one is. It stays open while another panel covers the settings. */
export const openedOption = computed(() => state.opened);

/** Opens the settings panel, all its sections closed. */
export function openOptions(): void {
  state.opened = undefined;
  openPanel('option');
}

export function toggleOption(item: OptionItem): void {
  state.opened = state.opened === item ? undefined : item;
}

/** Whether the user is an invitee or a contractor, and can switch to another inviter or client. */
export const canSwitchOwner = computed(() => abilities.ownerList && isInviteeSession() && owners.value.length > 0);

/**
 * Whether the settings offer to share gateways: if at least one can be shared, and also as long as there is no gateway.
 */
export const offersSharing = computed(() => !gateways.value.length || shareableGateways.value.length > 0);

/** Tells which version of the app this is, and who makes it. */
export async function showAbout(): Promise<PopUp> {
  const { name } = await readAppVersion();
  const maker = [Lan.designedBy, Lan.makerCountry];
  return okPopUp(Lan.about, [Lan.wirelessSystem, `${Lan.appVer} ${name}`, '', ...maker].join('\n'));
}
