import type { HistoryRecord } from '../../src/protocol/history.ts';
import type { GatewayRecord } from '../../src/protocol/records.ts';
import { partsOf, wallTime } from '../simulation/gateway-time.ts';
import { weatherOn } from '../simulation/weather.ts';

const DAY = 86_400_000;

/**
 * The waterings of the year before the demo begins, oldest first: devices water in the mornings, some in the evenings,
 * too.
 */
export const pastWaterings = (gateways: GatewayRecord[], present: number): HistoryRecord[] =>
  Array.from({ length: 365 }, (_, index) => present - (365 - index) * DAY).flatMap((time) =>
    gateways.flatMap((gateway) => wateringsOn(gateway, time)),
  );

/** Rain keeps the gardens dry from the day's evening on, frost all day long. */
function wateringsOn(gateway: GatewayRecord, time: number): HistoryRecord[] {
  const day = Math.floor(wallTime(gateway, time).getTime() / DAY);
  const { temperatureMin, precipitationAmount } = weatherOn(day, gateway.coord);
  const { Y, X, Z } = partsOf(gateway, time);
  return (gateway.pendravel ?? []).flatMap(({ macaddr: mac, fms }, place) =>
    [5, 20].flatMap((H): HistoryRecord[] => {
      // Not every device waters at every time.
      if ((day + place) % 7 === 0 || (H === 20 && (day + place) % 3)) return [];
      const minutes = 6 + ((day * 5 + place * 3 + H) % 13);
      const start = { mac, Y: Y * 10_000 + X * 100 + Z, H, M: place, D: minutes };
      if (temperatureMin < -1) return [{ ...start, st: 1, x: temperatureMin }];
      if (precipitationAmount >= 5) return [{ ...start, D: -minutes, x: precipitationAmount, fl: H === 5 ? 'f' : 'p' }];
      return [
        { ...start, M: place + minutes, S: 0, ...(fms === 'on' ? { vol: minutes * (3050 + (day % 9) * 40) } : {}) },
      ];
    }),
  );
}
