import { shownGateway } from '@/app/garden/shown';
import type { Sent } from '@/app/link/commands';
import { gatewayOffline, ownerNotFollowed, refused } from '@/app/link/guards';
import { ifListed, onceListed } from '@/app/link/once-known';
import { markWhenDone } from '@/app/screen/done-mark';
import { ask, errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import { warnOfWrongDates } from '@/devices/list/interval-dates';
import { divideForOrder, textNaming } from '@/devices/list/orders-to-many';
import { isPlanMode, isSuspended } from '@/devices/list/work-mode';
import { FROM_PAUSE } from '@/plans/modes/interval';
import { sendActivation } from '@/plans/modes/mode-commands';
import { chosenPlans } from '@/plans/rules/slot-lists';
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
  const { taking, leftOut } = divideForOrder(gateway.pendravel, isPaused, canResume);
  const stayText = textNaming(leftOut, words.stayPaused);
  if (!taking.length) return void okPopUp(Lan.note, stayText || Lan.resumeAll);
  if (refused(ownerNotFollowed)) return;
  const sent: Sent[] = [];
  const ids = taking.map(({ macaddr }) => macaddr);
  const haveGone = await sendPaced(ids, (at, options) =>
    ifListed((place) => {
      const { name, pausedMode, fms } = at.device;
      // A pause may end by itself before it is the device's turn.
      if (!isPlanMode(pausedMode)) return;
      // Without its flow meter a device would water on until the fail-safe time.
      const isByVolume = chosenPlans(at.device, pausedMode).some(({ wType }) => wType === 'v');
      if (isByVolume && fms !== 'on') errorPopUp(Lan.note, `${name}: ${Lan.errText2}`);
      else sent.push(sendActivation(pausedMode, { ...at, place }, FROM_PAUSE, options));
    }),
  );
  if (haveGone) markWhenDone('resumeAll', sent);
  if (haveGone && stayText) okPopUp(Lan.note, stayText);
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

const canResume = ({ status, hide, pausedMode }: EndDeviceRecord): boolean =>
  status === 'Connected' && !hide && isPlanMode(pausedMode);
