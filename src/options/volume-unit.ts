import { computed } from 'vue';
import { isRuleInForce, scenarios } from '@/alarms/flow/flow-rules';
import { ownersAccountNote } from '@/app/garden/owners-account';
import { awaitedPayloads, sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { userList } from '@/app/link/user-fields';
import { ask, errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { accountVolumeUnit } from '@/app/values/amounts';
import { sentence } from '@/app/values/sentence';
import { isAnyInstantOn } from '@/devices/live/work-ahead';
import { fillIn } from '@/i18n/fill-in';
import { plansAhead } from '@/plans/stored/standing';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord, VolumeUnit } from '@/protocol/records';
import { account, gateways } from '@/services/account';
import { session } from '@/services/session';
import { Lan, words } from '@/services/texts';

/** The unit of all volumes. A change shows as soon as it is sent. */
export const chosenVolumeUnit = computed<VolumeUnit>(
  () => awaitedPayloads('changeVolU')[0]?.volU ?? accountVolumeUnit(),
);

/** An invitee is asked before, as the amounts in the owner's plans get the new unit, too. */
export async function changeVolumeUnit(unit: VolumeUnit): Promise<void> {
  const isRefused = () => refused(phoneOffline) || unit === accountVolumeUnit() || refused(ownerNotFollowed);
  if (isRefused()) return;
  const note = ownersAccountNote();
  if (note && (!(await ask(Lan.volUnit, sentence(note, Lan.cpp4))) || isRefused())) return;
  sendSocketCmd('changeVolU', { userId: session.get('ownerId'), volU: unit, userList: userList() });
}

/** The numbers in plans and alarms stay the same, but now mean other amounts: the user is told to check them. */
export function onChangeVolURes(reply: ServerEvents['changeVolU-res'], sent?: Sent<'changeVolU'>): void {
  if (reply.result !== 'Succeed') return void (sent && errorPopUp(Lan.errorTitle, Lan.timeout));
  if (reply.volU !== 'L' && reply.volU !== 'G') return;
  if (account.value) account.value.volU = reply.volU;
  const devices = gateways.value.flatMap(({ pendravel = [] }) => pendravel);
  const notes = [
    devices.some(watersByVolume) && Lan.changeVolAlert,
    devices.some(isWatchedByVolume) && fillIn(words.volumesInNewUnit, { page: Lan.adv6 }),
    gateways.value.some(({ wf }) => wf) && words.priceInNewUnit,
  ].filter(Boolean);
  if (sent && notes.length) okPopUp(Lan.note, notes.join('\n\n'));
}

const isWatchedByVolume = (device: EndDeviceRecord): boolean =>
  scenarios.some(({ rules }) => rules.some((rule) => 'volume' in rule.threshold && isRuleInForce(rule, device)));

/** Whether a device waters by volume, or will again after a pause or an instant watering. */
const watersByVolume = (device: EndDeviceRecord): boolean =>
  (isAnyInstantOn(device) && device.manualMode[0].wType === 'v') ||
  plansAhead(device).some(({ wType }) => wType === 'v');
