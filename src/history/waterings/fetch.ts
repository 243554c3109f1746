import { shown } from '@/app/garden/shown';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { phoneOffline, refused } from '@/app/link/guards';
import { mainState } from '@/app/screen/main-state';
import { openPanel, showDevice } from '@/app/screen/panels';
import { closePopUps, errorPopUp, notice, okPopUp } from '@/app/screen/pop-ups';
import { remember } from '@/phone/memory';
import type { Commands } from '@/protocol/commands';
import type { ServerEvents } from '@/protocol/events';
import type { HistoryRecord } from '@/protocol/history';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan, words } from '@/services/texts';
import { DAY, plus } from '@/services/wall-time';
import { dayNumber, processWateringRecord, totalsOf } from './days';
import { devicesIn, todayIn, traitsOf, type HistoryScope } from './scope';
import { showHistory, shownHistory, type History } from './shown-history';

/** How many days the user may look back. */
export const historyRanges = [30, 60, 90, 180, 365] as const;

/** Where a look back that found nothing may go on. */
type LongerRanges = Partial<Record<number, number>>;

const longerRanges: LongerRanges = { 30: 90, 60: 90, 90: 180, 180: 365 };

type Request = Sent<'wateringHistoryChunk' | 'wateringHistory'>;

/** How the records are asked for. A page that has another way ends it with `fetchWateringHisDone`. */
export const historySource: { ask: (request: Commands['wateringHistoryChunk']) => Request } = { ask: fetchChunk };

/** A history that comes in pages. */
interface Series {
  history: Omit<History, 'days'>;
  records: HistoryRecord[];
  /** The request for the next page; none after the last. */
  awaited?: Request;
  /** From where the user asked for it. */
  screen: string;
  /** The first day of a look back that timed out before this one. */
  givenUp?: number;
}

const state = mainState(() => ({
  /** The next look back goes as far as the last one that was answered. */
  range: 30,
}));

/** What is being fetched. The screen is covered meanwhile, so it is one history at a time. */
let series: Series | undefined;

export const getWateringHistoryOne = ({ macaddr }: EndDeviceRecord): void =>
  getWateringHistory({ gateway: shown.gateway, device: macaddr }, state.range);

/** Of all devices of the shown gateway, or of the account. */
export const getWateringHistoryAll = (gCntFlag: 'one' | 'all'): void =>
  getWateringHistory({ gateway: shown.gateway, allGateways: gCntFlag === 'all' }, state.range);

/** The history on screen, over another number of days. */
export function changeWateringRange(range: number): void {
  if (shownHistory.value) getWateringHistory(shownHistory.value.scope, range);
}

function getWateringHistory(scope: HistoryScope, range: number): void {
  if (refused(phoneOffline)) return;
  const devices = devicesIn(scope);
  if (scope.device && !devices.length) return void errorPopUp(Lan.note, words.deviceGone);
  const today = todayIn(scope);
  const first = plus(today, (1 - range) * DAY);
  const pnName = scope.device ? devices[0].name : '';
  const history = { scope, pnName, range, first, today, ...traitsOf(devices) };
  series = { history, records: [], screen: screenNow(), givenUp: series?.awaited?.payload.startPoint };
  const tId = devices.map(({ macaddr }) => macaddr);
  series.awaited = historySource.ask({ allFlag: !scope.device, tId, startPoint: dayNumber(first) });
}

/** Each page has its own time, so that a long history comes on a slow line, too. */
function fetchChunk(request: Commands['wateringHistoryChunk']): Request {
  return sendSocketCmd('wateringHistoryChunk', request, { units: 2 });
}

/** A late answer goes on with its history, unless the user has turned to something else. */
export const isStillWanted = (sent: Request | undefined): boolean =>
  !!sent && sent === series?.awaited && (!sent.late || series.screen === screenNow());

export function onWateringHistoryChunkRes(
  { records, isLast, flag: allFlag, tId, startPoint, nextId }: ServerEvents['wateringHistoryChunk-res'],
  sent?: Sent<'wateringHistoryChunk'>,
): void {
  if (!sent || !series || !isStillWanted(sent)) return;
  // Only its first day tells a late page of that look back from the one that is awaited.
  if (startPoint === series.givenUp && startPoint !== sent.payload.startPoint) {
    series.givenUp = undefined;
    series.awaited = fetchChunk(sent.payload);
  } else if (isLast) {
    fetchWateringHisDone(records ?? [], longerRanges);
  } else {
    series.records = series.records.concat(records ?? []);
    series.awaited = fetchChunk({ allFlag, tId, startPoint, nextId });
  }
}

const screenNow = (): string => `${shown.gateway} ${showDevice.value}`;

/** The last records have come: shows the history, or says that there is none. */
export function fetchWateringHisDone(last: HistoryRecord[], longer: LongerRanges = {}): void {
  const { history, records } = series!;
  series = undefined;
  state.range = history.range;
  const days = processWateringRecord(records.concat(last), history.first, history.today);
  const totals = Object.values(totalsOf(days));
  if (!totals.some(({ seconds, volume }) => seconds || volume))
    return void fetchMoreHistoryData(history, longer[history.range]);
  showHistory({ ...history, days });
  closePopUps('show-more-icon');
  openPanel('wateringHistory');
  tellOfDetails();
}

/** Nothing has happened in that time: the user may look back further. */
async function fetchMoreHistoryData({ scope, range }: Series['history'], longer?: number): Promise<void> {
  const text = Lan.noWatering1 + range + Lan.noWatering2;
  if (!longer) return void okPopUp(Lan.note, text);
  const buttons = [{ text: Lan.close }, { text: longer + Lan.day_, result: true, confirm: true }];
  if (await notice({ title: Lan.note, text, tone: 'plain', buttons }).closed) getWateringHistory(scope, longer);
}

/** Once in the life of the app. */
function tellOfDetails(): void {
  if (localStorage.getItem('wateringDetails')) return;
  remember('wateringDetails', 'true');
  okPopUp(Lan.note, Lan.viewBar);
}
