import type { FlowRatePoint, HistoryRecord } from '../../src/protocol/history.ts';
import type { GatewayRecord } from '../../src/protocol/records.ts';
import { gatewaysSeenBy, mayAct } from '../accounts.ts';
import { toAsker, type Caller } from '../server/phones.ts';
import { timeOf } from '../simulation/gateway-time.ts';
import { Refusal, type Answers } from './answer.ts';

const PAGE = 1000;
const MINUTE = 60_000;
const FLOW_RATES_KEPT = 30 * 24 * 60 * MINUTE;

/** What has been watered, and what has been skipped. */
export const history = {
  wateringHistoryChunk({ allFlag: flag, tId, startPoint, nextId }, who) {
    const wanted = recordsOf(who, tId).filter(({ Y }) => Y >= startPoint);
    const begin = Number(nextId ?? 0);
    const end = begin + PAGE;
    const page = { records: wanted.slice(begin, end), isLast: end >= wanted.length, nextId: end };
    toAsker(who, 'wateringHistoryChunk-res', { ...page, flag, tId, startPoint });
  },

  wateringHistory({ tId, startPoint }, who) {
    const record = recordsOf(who, [tId]).filter(({ Y }) => Y >= startPoint);
    if (!record.length) throw new Refusal('tNotFound');
    toAsker(who, 'wateringHistory-res', { result: 'Succeed', record });
  },

  removeWateringHistory({ macaddr }, who) {
    if (!mayAct(who.user, who.owner) || !gatewayWith(macaddr, who)) throw new Refusal('tNotMatch');
    who.world.history = who.world.history.filter(({ mac }) => mac !== macaddr);
    toAsker(who, 'removeWateringHistory-res', { result: 'Succeed' });
  },

  getFlowRateData({ macaddr, utcOffset, startPoint, endPoint }, who) {
    const [start, end] = [startPoint, endPoint].map((text) => Date.parse(text));
    const gateway = gatewayWith(macaddr, who);
    const now = who.world.clock.now();
    if (!gateway || !(start > now - FLOW_RATES_KEPT)) throw new Refusal('tNotFound');
    const runs = recordsOf(who, [macaddr]).map((record) => runOf(record, gateway));
    const record: FlowRatePoint[] = [];
    for (let time = start; time <= Math.min(end, now, start + 2880 * MINUTE); time += MINUTE) {
      const run = runs.find((one) => time >= one.start && time < one.end);
      record.push({ ct: new Date(time).toISOString(), vel: run?.vel ?? 0 });
    }
    toAsker(who, 'getFlowRateData-res', { result: 'Succeed', utcOffset, record });
  },
} satisfies Answers;

const gatewayWith = (mac: string, { user, owner }: Caller): GatewayRecord | undefined =>
  gatewaysSeenBy(user, owner).find(({ pendravel }) => pendravel?.some(({ macaddr }) => macaddr === mac));

/** The records of these devices, as far as the user may see them. */
function recordsOf(who: Caller, ids: string[]): HistoryRecord[] {
  const seen = new Set(ids.filter((id) => gatewayWith(id, who)));
  return who.world.history.filter(({ mac }) => seen.has(mac));
}

function runOf({ Y, H, M, ss = 0, D, S = 0, vol = 0 }: HistoryRecord, gateway: GatewayRecord) {
  const date = { Y: Math.floor(Y / 10_000), X: Math.floor(Y / 100) % 100, Z: Y % 100 };
  const end = timeOf(gateway, { ...date, H, M }) + ss * 1000;
  const minutes = D + S / 60;
  return { start: end - minutes * MINUTE, end, vel: Math.round(vol / minutes) };
}
