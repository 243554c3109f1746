import type { NotificationRecord } from '../../src/protocol/history.ts';
import { partsOf, type Offsets } from '../simulation/gateway-time.ts';

const HOUR = 3_600_000;

/** What was sent to an owner before the demo begins, newest first: hours ago, kind, title, text. */
const past: [number, NotificationRecord['type'], string, string][] = [
  [9, '2', 'Watering ended', 'Vegetable patch has been watered for 12 min.'],
  [9.2, '1', 'Watering started', 'Vegetable patch is being watered.'],
  [20, '8', 'Fault alert', 'Vegetable patch has fallen off its faucet.'],
  [31, '3', 'Rain skip', 'Rose bed was not watered: it has rained 6 mm.'],
  [52, '5', 'Device offline', 'Greenhouse is offline.'],
  [75, '10', 'Low temperature skip', 'Front lawn was not watered: it was only 2 °C.'],
  [101, '6', 'Battery low', 'The batteries of Greenhouse are low.'],
  [126, '7', 'Freeze warning', 'It may freeze tonight in Willow Cottage.'],
  [149, '11', 'Freeze prevention', 'Hedge flushes water against the frost.'],
  [200, '9', 'Manual button', 'The button of Hedge has been pressed 5 times within a minute.'],
  [260, '4', 'Gateway offline', 'Allotment is offline.'],
];

export const pastNotifications = (zone: Offsets, present: number): NotificationRecord[] =>
  past.map(([hours, type, head, cont]) => ({ type, ...partsOf(zone, present - hours * HOUR), head, cont }));
