import type { DeviceAt } from '@/app/garden/find-device';
import { shownGateway } from '@/app/garden/shown';
import type { Sent } from '@/app/link/commands';
import { gatewayOffline, ownerNotFollowed, refused } from '@/app/link/guards';
import { ifListed, onceListed } from '@/app/link/once-known';
import { ask, errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { warnOfWrongDates } from '@/devices/list/interval-dates';
import { divideForOrder, tellWhenOver, textNaming } from '@/devices/list/orders-to-many';
import { isPlanMode, isSuspended } from '@/devices/list/work-mode';
import { resumingFault } from '@/plans/checks/device-fault';
import { faultTexts } from '@/plans/checks/refuse-fault';
import { FROM_PAUSE } from '@/plans/modes/interval';
import { sendActivation } from '@/plans/modes/mode-commands';
import { sendPaced } from '@/plans/stored/paced-commands';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { Lan, words } from '@/services/texts';

/** Asks, then puts all paused plans of the shown gateway into force again. */
export async function resumeAllPlans(): Promise<void> {
  const id = shownGateway.value?.macaddr;
  const hasSeveral = (shownGateway.value?.pendravel ?? []).length > 1;
  const isSure = hasSeveral ? ask(Lan.resumeTitle, Lan.resumePre) : ask(Lan.resumeTitle2, Lan.resumePre2);
  if (await isSure) onceListed(() => void resumePaused(id));
}

async function resumePaused(id: string | undefined): Promise<void> {
  const gateway = gatewayOf(id);
  if (!gateway || refused(gatewayOffline(gateway))) return;
  const { taking } = divideForOrder(gateway.pendravel, isPaused, (device) => canResume({ gateway, device }));
  if (!taking.length) return void okPopUp(Lan.note, stayText(id, []) || Lan.resumeAll);
  if (refused(ownerNotFollowed)) return;
  const sent: Sent[] = [];
  const ids = taking.map(({ macaddr }) => macaddr);
  const haveGone = await sendPaced(ids, (at, options) =>
    ifListed((place) => {
      const { pausedMode } = at.device;
      // The pause may have ended by itself before it is the device's turn.
      if (isPlanMode(pausedMode) && canResume(at))
        sent.push(sendActivation(pausedMode, { ...at, place }, FROM_PAUSE, options));
    }),
  );
  if (haveGone) void tellWhenOver('resumeAll', sent, () => stayText(id, sent), words.resumedOthers);
}

/** Names the devices of a gateway that stay paused, as nothing was sent to them. If their plans are the reason, tells why. */
function stayText(id: string | undefined, sent: Sent[]): string {
  const gateway = gatewayOf(id);
  const wasSent = ({ macaddr }: EndDeviceRecord) => sent.some(({ about }) => about === macaddr);
  const { leftOut } = divideForOrder(gateway?.pendravel, isPaused, wasSent);
  const reasons = leftOut.flatMap((device) => {
    const fault = resumingFault({ gateway: gateway!, device });
    return fault ? `${device.name}: ${faultTexts(fault)[1]}` : [];
  });
  return [textNaming(leftOut, words.stayPaused), ...reasons].join('\n\n');
}

/** A pause is over; the plan is in force again even if its device can't hear of it now. */
export function onResumeWorkMode({ gId, tId, gFlag, mqId }: ServerEvents['resumeWorkMode']): void {
  const devices = (gatewayOf(gId)?.pendravel ?? []).filter((device) => {
    const isMeant = tId ? device.macaddr === tId && (gFlag || device.mqId === mqId) : device.mqId === mqId;
    return isMeant && device.pausedMode;
  });
  for (const device of devices) {
    change(device, { currentMode: device.pausedMode || 'N', pausedMode: '', mqId: '' });
  }
  const unheard = devices.filter(({ status }) => status === 'Not connected').map(({ name }) => name);
  if (unheard.length) errorPopUp(Lan.note, tId ? Lan.resumeFail : `${Lan.resumeFail} ${unheard.join(', ')}`);
  if (devices.some(({ currentMode }) => currentMode === 'I')) warnOfWrongDates(gId);
}

/** Also from the home network; only the page for that can resume such a device. */
const isPaused = (device: EndDeviceRecord): boolean => isSuspended(device) || isPlanMode(device.pausedMode);

const canResume = (at: DeviceAt): boolean => {
  const { status, hide, pausedMode } = at.device;
  return status === 'Connected' && !hide && isPlanMode(pausedMode) && !resumingFault(at);
};
