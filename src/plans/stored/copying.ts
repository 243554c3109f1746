import { findDevice } from '@/app/garden/find-device';
import { unmarkIntervalPlans } from '@/app/garden/interval-plans';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, refused, refuseIf, type Guard } from '@/app/link/guards';
import { fetchTree, isOvertaken } from '@/app/link/link';
import { onceListed, type ListedDevice, type Placing } from '@/app/link/once-known';
import { tellGatewayRefusal } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { askToRemove, errorPopUp, joinText, okPopUp } from '@/app/screen/pop-ups';
import { plainCopy } from '@/app/values/plain-copy';
import { sentence } from '@/app/values/sentence';
import { modeAfterInstant, watersOrWaits } from '@/devices/live/work-ahead';
import { hasPlans } from '@/plans/rules/slot-lists';
import { change } from '@/protocol/change';
import { copiedFields } from '@/protocol/copied-fields';
import type { ModeLetter } from '@/protocol/device-types';
import type { ServerEvents } from '@/protocol/events';
import type { Place } from '@/protocol/place';
import type { EndDeviceRecord } from '@/protocol/records';
import { gateways } from '@/services/account';
import { Lan, words } from '@/services/texts';

/** Asks the user, then makes the server replace a device's plans by those of another one. */
export async function copyPlan(target: EndDeviceRecord, source: EndDeviceRecord): Promise<void> {
  if (refused(...obstacles(target))) return;
  const bold = ({ name }: EndDeviceRecord) => ['<b>', { name }, '</b>'];
  const end = sentence(words.settingsCopied, Lan.cpp4);
  // The target would only lose its own plans: the user may have chosen the two devices the wrong way round.
  const warning = hasPlans(source) ? [] : ['<p>', ...bold(source), `: ${Lan.noInt}</p>`];
  const question = [Lan.cpp1, ...bold(source), Lan.cpp2, ...bold(target), Lan.cpp3, end];
  const text = joinText(...warning, '<p>', ...question, '</p>');
  if (await askToRemove(Lan.note, text)) onceListed((place) => sendCopy(target.macaddr, source.macaddr, place));
}

function sendCopy(target: string, source: string, place: Placing): void {
  const [from, to] = [findDevice(source), findDevice(target)];
  if (!from || !to) return void errorPopUp(Lan.note, words.deviceGone);
  if (refused(...obstacles(to.device), ownerNotFollowed)) return;
  const isSameGateway = from.gateway === to.gateway;
  const [sourceGindex, sourceTindex] = placesOf({ ...from, place });
  const [targetGindex, targetTindex] = placesOf({ ...to, place });
  const { userId, userList } = userFields();
  sendSocketCmd(
    'copyPlan',
    {
      userId,
      userList,
      sourceGId: from.gateway.macaddr,
      targetGId: isSameGateway ? '' : to.gateway.macaddr,
      sourceGindex,
      targetGindex,
      sourceTindex,
      targetTindex,
    },
    { about: target, devices: [source, target] },
  );
}

/**
 * The answer to another phone's command has no IDs, only positions in that phone's lists, so the device list has to
 * tell.
 */
export function onCopyPlanRes(reply: ServerEvents['copyPlan-res'], sent?: Sent<'copyPlan'>): void {
  if (reply.result !== 'Succeed') return void (sent && tellGatewayRefusal(reply));
  const [source, target] = (sent?.devices ?? []).map((id) => findDevice(id)?.device);
  if (source && target && !isOvertaken(sent)) takePlans(target, source);
  else fetchTree();
  // The user may expect that the device now waters like the other one.
  if (sent)
    okPopUp(Lan.successTile, [Lan.osucceed, target && `${target.name}: ${Lan.noTimer}`].filter(Boolean).join('\n\n'));
}

/** The target would water by the new plans although nobody has activated them. */
function obstacles(target: EndDeviceRecord): Guard[] {
  const mode = modeAfterInstant(target);
  const deactivateFirst = Lan.deact1 + modeName(mode) + Lan.deact2;
  return [
    refuseIf(watersOrWaits(target), Lan.note, `${target.name}: ${Lan.stopW}`),
    refuseIf(!['N', 'M'].includes(mode), Lan.note, `${target.name}: ${deactivateFirst}`),
  ];
}

function modeName(mode: ModeLetter): string {
  const names = { I: Lan.IntMode, T: Lan.tMode, O: Lan.OEMode, Y: Lan.monthMode, D: Lan.cMode, Z: Lan.zMode };
  return names[mode as keyof typeof names] ?? '';
}

const placesOf = ({ gateway, device, place }: ListedDevice): [gateway: Place, device: Place] => [
  place(gateways.value.indexOf(gateway)),
  place(gateway.pendravel!.indexOf(device)),
];

/** Replaces the plans of the target. Where the source has none, the target has none any more. */
function takePlans(target: EndDeviceRecord, source: EndDeviceRecord): void {
  for (const field of copiedFields) change(target, { [field]: plainCopy(source[field]) });
  unmarkIntervalPlans(target);
  change(target, { pausedMode: '', mqId: '' });
}
