import type { DeviceAt } from '@/app/garden/find-device';
import type { Sent } from '@/app/link/commands';
import { wrapHandlers, type Switchboard } from '@/app/link/switchboard';
import { sendPaced, type PacedOptions } from '@/plans/stored/paced-commands';
import { change } from '@/protocol/change';
import type { ServerEvent } from '@/protocol/events';
import type { DeviceReply } from '@/protocol/messages';
import type { EndDeviceRecord } from '@/protocol/records';
import { deviceOf } from '@/services/account';

/** For each command that pauses or resumes all devices: what to call with its result. */
const waiting = new WeakMap<Sent, (hasSucceeded: boolean) => void>();

export const isOfSeries = (sent: Sent): boolean => waiting.has(sent);

/** Whether all that was sent has succeeded in time; undefined when there was nothing to send. */
export async function sendToAll(
  devices: EndDeviceRecord[],
  send: (at: DeviceAt, options: PacedOptions) => Sent[] | false,
): Promise<boolean | undefined> {
  const results: Promise<boolean>[] = [];
  const resultOf = (sent: Sent) => new Promise<boolean>((settle) => waiting.set(sent, settle));
  const ids = devices.map(({ macaddr }) => macaddr);
  const haveGone = await sendPaced(ids, (at, options) => {
    const sent = send(at, options);
    if (sent) results.push(...sent.map(resultOf));
    return sent;
  });
  if (!haveGone) return false;
  return results.length ? (await Promise.all(results)).every(Boolean) : undefined;
}

const activations: ServerEvent[] = [
  'activateTimerMode-res',
  'activateDelayMode-res',
  'activateOddEvenMode-res',
  'activateIntervalMode-res',
  'activateMonthMode-res',
  'activateManualMode-res',
];

/** Counts the answers of a series, and marks a device as paused when this phone's command for that has succeeded. */
export const withSuspension = (switchboard: Switchboard): Switchboard =>
  wrapHandlers<DeviceReply>(switchboard, activations, (handle, event) => (reply, sent) => {
    handle(reply, sent);
    const hasSucceeded = reply.result === 'Succeed';
    if (!sent) return;
    if (hasSucceeded && event === 'activateManualMode-res') mark(reply, sent);
    waiting.get(sent)?.(hasSucceeded && !sent.late);
  });

function mark({ gMacaddr, tMacaddr }: DeviceReply, { payload }: Sent): void {
  const { susMode } = payload as { susMode?: string };
  change(deviceOf(gMacaddr, tMacaddr), susMode ? { susFlag: true, susMode } : { susFlag: false });
}
