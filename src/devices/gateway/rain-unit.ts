import { computed } from 'vue';
import { awaitedPayloads, isAwaited, sendSocketCmd, type AfterTimeOut, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { tellRefusedResult } from '@/app/link/refusals';
import { userFields } from '@/app/link/user-fields';
import { okPopUp } from '@/app/screen/pop-ups';
import { rainUnitOf } from '@/app/values/rain';
import { roundToHundredths } from '@/app/values/rounding';
import { change } from '@/protocol/change';
import type { Commands } from '@/protocol/commands';
import type { ServerEvents } from '@/protocol/events';
import type { RainThresholds } from '@/protocol/gateway-messages';
import { mostRain } from '@/protocol/limits';
import type { EndDeviceRecord, GatewayRecord, RainUnit } from '@/protocol/records';
import { INCHES_PER_MM, MM_PER_INCH } from '@/protocol/units';
import { gatewayOf, gateways } from '@/services/account';
import { Lan } from '@/services/texts';
import { rainThresholds } from './rain-thresholds';

type NewUnit = Pick<Commands['editRUnit'], 'rUnit' | 'tRain'>;

/** The commands of the latest change whose gateways have not answered, in time or late. */
const unanswered = new Set<Sent>();

/** The unit of all gateways, or the one they change to. Undefined while they differ, so that either can be chosen. */
export const commonRainUnit = computed<RainUnit | undefined>(() => {
  const asked = awaitedPayloads('editRUnit')[0]?.rUnit;
  const units = new Set(gateways.value.map(rainUnitOf));
  return asked ?? (units.size > 1 ? undefined : ([...units][0] ?? 'mm'));
});

/** Changes all gateways to one unit, and converts the thresholds of their devices. */
export function changeRainUnit(rUnit: RainUnit): void {
  if (refused(phoneOffline)) return;
  const others = gateways.value.filter((gateway) => rainUnitOf(gateway) !== rUnit);
  if (!others.length || refused(ownerNotFollowed)) return;
  unanswered.clear();
  for (const gateway of others) {
    const { _id, pendravel = [] } = gateway;
    const tRain = pendravel.map((device) => convert(device, gateway, rUnit));
    unanswered.add(sendSocketCmd('editRUnit', { gId: _id, rUnit, tRain, ...userFields() }, { whenTimedOut: tellOnce }));
  }
}

export function onEditRUnitRes(reply: ServerEvents['editRUnit-res'], sent?: Sent<'editRUnit'>): void {
  const { result, gMacaddr } = reply;
  const isLast = !!sent && unanswered.delete(sent) && !unanswered.size;
  if (result !== 'Succeed' && result !== 'SucceedOffline') {
    if (sent) tellRefusedResult(reply);
    return;
  }
  applyUnit(gatewayOf(gMacaddr), reply);
  if (isLast) okPopUp(Lan.successTile, Lan.rsUnit);
}

function applyUnit(gateway: GatewayRecord | undefined, { rUnit, tRain }: NewUnit): void {
  if (!gateway) return;
  gateway.rUnit = rUnit;
  for (const { macaddr, rainP, rainF } of tRain) {
    const device = gateway.pendravel?.find((one) => one.macaddr === macaddr);
    change(device, { rainP, rainF });
  }
}

/**
 * Converts the thresholds that the user sees. A device without its own ones shows the defaults. These are sent, too:
 * with 0, any rain would skip its waterings.
 */
function convert(device: EndDeviceRecord, gateway: GatewayRecord, unit: RainUnit): RainThresholds {
  const { past, future } = rainThresholds(device, gateway);
  return { macaddr: device.macaddr, rainF: convertRain(future, unit), rainP: convertRain(past, unit) };
}

function convertRain(amount: number, unit: RainUnit): number {
  if (!(amount > 0)) return 0;
  const converted = unit === 'mm' ? Math.round(amount * MM_PER_INCH) : roundToHundredths(amount * INCHES_PER_MM);
  return Math.min(mostRain[unit], converted);
}

/** If several gateways don't answer, the user gets only one message. */
const tellOnce = (): AfterTimeOut | void => (isAwaited('editRUnit') ? 'nothing' : undefined);
