import { errorPopUp, openPopUp } from '@/app/screen/pop-ups';
import { exportFile, fileName } from '@/phone/files';
import { composeMail } from '@/phone/mail';
import { session } from '@/services/session';
import { Lan, words } from '@/services/texts';
import { twoDigits } from '@/services/wall-time';
import { dayNumber, type HistoryEntry } from './days';
import { costOf, shownHistory, volumeOf, type History } from './shown-history';

/** What can be done with the history on screen. */
export const openHistoryMenu = (): void => void openPopUp('history-menu');

/**
 * The name of the file, and the subject of the e-mail. `of` says whose history it is; the days are numbers like
 * 20240305. The page for the home network replaces all three fields.
 */
export const exportFormat = {
  name: (of: string, first: number, last: number) => `${of}_watering_history_${first}_${last}.csv`,
  subject: (of: string, first: number, last: number) => `${of} -- ${Lan.history3} (${first}-${last})`,
  /** Columns for volume and cost, if a device has a flow meter. */
  amounts: true,
};

/** Saves the history on screen as a file. On a phone it also prepares an e-mail to the user, with the file attached. */
export async function exportHistory(): Promise<void> {
  const history = shownHistory.value!;
  const of = history.scope.deviceId ? history.deviceName : 'All';
  const [first, last] = [history.first, history.today].map(dayNumber);
  const name = fileName(exportFormat.name(of, first, last));
  const text = historyAsText(history);
  try {
    if (!(await exportFile(name, text))) return;
  } catch {
    return void errorPopUp(Lan.errorTitle, Lan.ofail);
  }
  const subject = exportFormat.subject(of, first, last);
  await composeMail({ to: session.get('email'), subject, body: '', attachment: { name, text } }).catch(() => {
    errorPopUp(Lan.note, words.savedNotSent);
  });
}

/** The history as comma-separated values, a line for each watering, and one with a minus for each skipped one. */
export function historyAsText({ days, hasVolumes }: History): string {
  const hasAmounts = hasVolumes && exportFormat.amounts;
  const head = [Lan.date, Lan.time, Lan.duration, ...(hasAmounts ? [Lan.volume, Lan.wcost] : [])];
  const rows = days
    .flatMap(({ entries }) => entries)
    .map((entry) => [
      entry.Y,
      `${entry.H}:${twoDigits(entry.M)}`,
      entry.kind === 'watering' ? entry.D : -entry.D,
      ...(hasAmounts ? amounts(entry) : []),
    ]);
  return [head, ...rows].map((fields) => `${fields.join(',')}\r\n`).join('');
}

const amounts = ({ kind, vol }: HistoryEntry): (string | number)[] =>
  kind === 'watering' ? [volumeOf(vol), costOf(vol)] : [0, 0];
