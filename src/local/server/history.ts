import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { errorPopUp } from '@/app/screen/pop-ups';
import { exportFormat } from '@/history/waterings/export';
import { historySource, isStillWanted, showFetchedHistory } from '@/history/waterings/fetch';
import { change } from '@/protocol/change';
import type { ServerEvents } from '@/protocol/events';
import { Lan } from '@/services/texts';

/** On this page a history is about one device and comes in one answer. Its file has times, but no amounts. */
export function takeOverHistory(): void {
  historySource.fetch = ({ tId: [tId], startPoint }) =>
    sendSocketCmd('wateringHistory', { tId, startPoint }, { periods: 2 });
  change(exportFormat, {
    name: (_, first, last) => `watering_history_${first}_${last}.csv`,
    subject: (of, first, last) => `${Lan.history3} (${first}-${last}, ${of})`,
    amounts: false,
  } satisfies typeof exportFormat);
}

export function onWateringHistoryRes(
  { result, record }: ServerEvents['wateringHistory-res'],
  sent?: Sent<'wateringHistory'>,
): void {
  if (!isStillWanted(sent)) return;
  if (result === 'Succeed') showFetchedHistory(record ?? []);
  else if (result === 'tNotFound') showFetchedHistory([], { 30: 90 });
  else errorPopUp(Lan.errorTitle, Lan.noWatering4);
}
