import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { closePanel } from '@/app/screen/panels';
import { askToRemove, closePopUps, errorPopUp, okPopUp } from '@/app/screen/pop-ups';
import type { ServerEvents } from '@/protocol/events';
import { Lan } from '@/services/texts';
import { shownHistory } from './shown-history';

/** Deletes the history of the device on screen, for all users, once the user has agreed. */
export async function deleteHistory(): Promise<void> {
  const macaddr = shownHistory.value?.scope.deviceId;
  if (!macaddr || refused(phoneOffline) || !(await askToRemove(Lan.note, Lan.delWater)) || refused(ownerNotFollowed))
    return;
  sendSocketCmd('removeWateringHistory', { macaddr }, { about: macaddr });
}

export function onRemoveWateringHistoryRes(
  { result, info }: ServerEvents['removeWateringHistory-res'],
  sent?: Sent<'removeWateringHistory'>,
): void {
  if (!sent) return;
  closePopUps('history-menu');
  if (result !== 'Succeed') return void errorPopUp(Lan.errorTitle, info || Lan.ofail);
  okPopUp(Lan.successTile, Lan.delWaterOk);
  if (shownHistory.value?.scope.deviceId === sent.about) closePanel('wateringHistory');
}
