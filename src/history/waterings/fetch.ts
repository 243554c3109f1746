import { shown } from '@/app/garden/shown';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { phoneOffline, refused } from '@/app/link/guards';
import { mainState } from '@/app/screen/main-state';
import { openPanel, shownPanel } from '@/app/screen/panels';
import { closePopUps, errorPopUp, notice, okPopUp } from '@/app/screen/pop-ups';
import { remember } from '@/phone/memory';
import type { Commands } from '@/protocol/commands';
import type { ServerEvents } from '@/protocol/events';
import type { HistoryRecord } from '@/protocol/history';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan, words } from '@/services/texts';
import { DAY, plus } from '@/services/wall-time';
import { dayNumber, historyDays, totalsOf } from './days';
import { devicesIn, todayIn, traitsOf, type HistoryScope } from './scope';
import { keepHistory, shownHistory, type History } from './shown-history';

/** How many days the user may look back. */
export const historyRanges = [30, 60, 90, 180, 365] as const;

/** By the number of days in which nothing was found: the longer range that the user is offered then. */
type LongerRanges = Partial<Record<number, number>>;

const longerRanges: LongerRanges = { 30: 90, 60: 90, 90: 180, 180: 365 };

type Request = Sent<'wateringHistoryChunk' | 'wateringHistory'>;

/** Asks for the records. A page that replaces this function must call `showFetchedHistory` with the last records. */
export const historySource: { fetch: (request: Commands['wateringHistoryChunk']) => Request } = { fetch: fetchChunk };

/** A history that comes in pages. */
interface Series {
  history: Omit<History, 'days'>;
  records: HistoryRecord[];
  /** The request for the next page. */
  awaited?: Request;
  /** The gateway and the device that were on screen when the user asked. */
  screen: string;
  /** The first day of an earlier request that timed out: its late pages are recognised by that. */
  givenUp?: number;
}

const state = mainState(() => ({
  /** The days of the last history that was answered: the next one covers as many. */
  range: 30,
}));

/** The history that is being fetched. There is only one at a time, as the screen is covered meanwhile. */
let series: Series | undefined;

export const openDeviceHistory = ({ macaddr }: EndDeviceRecord): void =>
  fetchHistory({ gatewayId: shown.gateway, deviceId: macaddr }, state.range);

/** Shows the history of all devices, of the shown gateway or of the account. */
export const openGardenHistory = (reach: 'one' | 'all'): void =>
  fetchHistory({ gatewayId: shown.gateway, allGateways: reach === 'all' }, state.range);

/** Shows the history on screen again, over another number of days. */
export function changeHistoryRange(range: number): void {
  if (shownHistory.value) fetchHistory(shownHistory.value.scope, range);
}

function fetchHistory(scope: HistoryScope, range: number): void {
  if (refused(phoneOffline)) return;
  const devices = devicesIn(scope);
  if (scope.deviceId && !devices.length) return void errorPopUp(Lan.note, words.deviceGone);
  const today = todayIn(scope);
  const first = plus(today, (1 - range) * DAY);
  const deviceName = scope.deviceId ? devices[0].name : '';
  const history = { scope, deviceName, range, first, today, ...traitsOf(devices) };
  series = { history, records: [], screen: screenNow(), givenUp: series?.awaited?.payload.startPoint };
  const tId = devices.map(({ macaddr }) => macaddr);
  series.awaited = historySource.fetch({ allFlag: !scope.deviceId, tId, startPoint: dayNumber(first) });
}

/** Each page has a time-out of its own, so that a long history can come over a slow line, too. */
function fetchChunk(request: Commands['wateringHistoryChunk']): Request {
  return sendSocketCmd('wateringHistoryChunk', request, { periods: 2 });
}

/** Whether an answer still counts. A late one does if the same gateway and device are still on screen. */
export const isStillWanted = (sent: Request | undefined): boolean =>
  !!sent && sent === series?.awaited && (!sent.late || series.screen === screenNow());

export function onWateringHistoryChunkRes(
  { records, isLast, flag: allFlag, tId, startPoint, nextId }: ServerEvents['wateringHistoryChunk-res'],
  sent?: Sent<'wateringHistoryChunk'>,
): void {
  if (!sent || !series || !isStillWanted(sent)) return;
  // This page still belongs to the earlier request that timed out. It is dropped, and the awaited page asked for again.
  if (startPoint === series.givenUp && startPoint !== sent.payload.startPoint) {
    series.givenUp = undefined;
    series.awaited = fetchChunk(sent.payload);
  } else if (isLast) {
    showFetchedHistory(records ?? [], longerRanges);
  } else {
    series.records = series.records.concat(records ?? []);
    series.awaited = fetchChunk({ allFlag, tId, startPoint, nextId });
  }
}

const screenNow = (): string => `${shown.gateway} ${shownPanel.value}`;

/** Shows the history when the last records have come, or says that there is none. */
export function showFetchedHistory(last: HistoryRecord[], longer: LongerRanges = {}): void {
  const { history, records } = series!;
  series = undefined;
  state.range = history.range;
  const days = historyDays(records.concat(last), history.first, history.today);
  const totals = Object.values(totalsOf(days));
  if (!totals.some(({ seconds, volume }) => seconds || volume))
    return void offerLongerRange(history, longer[history.range]);
  keepHistory({ ...history, days });
  closePopUps('more-menu');
  openPanel('wateringHistory');
  tellOfDetails();
}

/** Tells the user that nothing has happened in that time, and offers to look back further. */
async function offerLongerRange({ scope, range }: Series['history'], longer?: number): Promise<void> {
  const text = Lan.noWatering1 + range + Lan.noWatering2;
  if (!longer) return void okPopUp(Lan.note, text);
  const buttons = [{ text: Lan.close }, { text: longer + Lan.day_, result: true, confirm: true }];
  if (await notice({ title: Lan.note, text, tone: 'plain', buttons }).closed) fetchHistory(scope, longer);
}

/** Tells the user, only once, that a bar shows its details when it is tapped. */
function tellOfDetails(): void {
  if (localStorage.getItem('wateringDetails')) return;
  remember('wateringDetails', 'true');
  okPopUp(Lan.note, Lan.viewBar);
}
