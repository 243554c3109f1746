import { requestTree } from '@/app/link/link';
import { wrapHandlers, type Handler, type Switchboard } from '@/app/link/switchboard';
import type { ServerEvent } from '@/protocol/events';
import type { EndDeviceRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/nexora';
import { direct, dropDirectPlan } from './direct-plans';

interface PlanReply {
  result?: string;
  gMacaddr?: string;
  tMacaddr?: string;
  /** The positions of paused devices, joined by commas. */
  st?: string;
  /** False: the deleted plan was only stored, and the gateway wasn't told. */
  flag?: boolean;
}

export const activations = [
  ...(['activateTimerMode-res', 'activateDelayMode-res', 'activateOddEvenMode-res'] as const),
  ...(['activateIntervalMode-res', 'activateMonthMode-res'] as const),
];

/** The gateway has got another plan from the server, or has dropped the one that it had. */
const replacing: ServerEvent[] = [
  ...activations,
  ...(['activateManualMode-res', 'activateMVMode-res', 'reqWorkModeSync-res'] as const),
  ...(['deleteActivatedTimer-res', 'deleteCalendarTimer-res', 'deleteOddEvenTimer-res'] as const),
  ...(['deleteIntervalTimer-res', 'deleteMonthTimer-res'] as const),
];

/** Only the plans that the server stores have changed. */
const storing: ServerEvent[] = [
  ...(['addOrEditTimer-res', 'removeTimer-res', 'saveTimerCalendar-res', 'saveOddEvenSlot-res'] as const),
  ...(['saveIntervalSlot-res', 'saveMonthTimer-res', 'adjustSevenDayDuration-res'] as const),
  ...(['adjustCalendarDuration-res', 'adjustOddEvenDuration-res', 'adjustIntervalDuration-res'] as const),
  'adjustMonthDuration-res',
];

/** The server speaks of plans that the record of a device with a direct plan lacks: a fresh list brings them. */
export const withDirectPlans = (switchboard: Switchboard): Switchboard =>
  wrapHandlers(wrapHandlers(switchboard, replacing, replacingPlans), storing, sparingPlans);

const replacingPlans =
  (handle: Handler<PlanReply>): Handler<PlanReply> =>
  (reply, sent) => {
    if (reply.flag === false && !sent) return sparingPlans(handle)(reply);
    const devices = directAmong(reply);
    devices.forEach(dropDirectPlan);
    handle(reply, sent);
    if (devices.length) requestTree();
  };

const sparingPlans =
  (handle: Handler<PlanReply>): Handler<PlanReply> =>
  (reply, sent) =>
    directAmong(reply).length ? requestTree() : handle(reply, sent);

function directAmong({ result, gMacaddr, tMacaddr, st }: PlanReply): EndDeviceRecord[] {
  if (result !== 'Succeed') return [];
  const devices = gatewayOf(gMacaddr)?.pendravel ?? [];
  const positions = st?.split(',').map(Number);
  return devices.filter(
    ({ macaddr }, position) => direct.has(macaddr) && (st ? positions!.includes(position) : macaddr === tMacaddr),
  );
}
