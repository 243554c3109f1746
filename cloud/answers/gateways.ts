import type { Commands } from '../../src/protocol/commands.ts';
import { DeviceType } from '../../src/protocol/device-types.ts';
import { bareId } from '../../src/protocol/ids.ts';
import type { GatewayRecord } from '../../src/protocol/records.ts';
import { mayAct, shareOf } from '../accounts.ts';
import { kindOf } from '../demo/labels.ts';
import { findGateway } from '../find.ts';
import { gateway } from '../records.ts';
import { toAll, toAsker, type Caller } from '../server/phones.ts';
import { gatewayStamp, offsetsAt, setOffsets } from '../simulation/gateway-time.ts';
import { Refusal, type Answers } from './answer.ts';

/** Gateways come and go, and move house. */
export const gateways = {
  addNexora(order, who) {
    const macaddr = newGatewayId(order, who);
    const { geoLoc, coord, rUnit } = order;
    const offsets = offsetsIn(order);
    if (!offsets) return toAsker(who, 'inputLocalTime', { gMacAddr: macaddr, geoLoc, coord });
    const { region, country } = order as { region?: string; country?: string };
    const added = gateway({ macaddr, geoLoc, region, country, coord, rUnit, ...offsets, ...unset });
    who.owner.nexora.push(added);
    const entry = shareOf(who.owner, who.user);
    if (entry) entry.gList += `,${macaddr}`;
    const { name, status, gVer, _id } = added;
    const g = { ...offsets, name, status, gVer, _id, gMacaddr: macaddr };
    toAsker(who, 'addNexora-res', { result: 'Succeed', g, serverTimeStamp: gatewayStamp(who.world, added) });
  },

  removeNexora({ gMacaddr, gIndex }, who) {
    const gone = findGateway(who, { gMacaddr });
    who.owner.nexora = who.owner.nexora.filter((one) => one !== gone);
    toAll(who, 'removeNexora-res', { result: 'Succeed', gIndex });
  },

  editNexoraLocation(order, who) {
    const moved = findGateway(who, { gMacaddr: order.macaddr });
    const { geoLoc, region, country, coord } = order;
    const offsets = offsetsIn(order);
    // The user may not answer this question, so until then the gateway hasn't moved.
    if (!offsets) return toAsker(who, 'inputLocalTime3', moved);
    Object.assign(moved, { geoLoc, region, country, coord });
    setOffsets(who.world, moved, offsets);
    if (moved.status === 'Not synced') moved.status = 'Connected';
    const result = moved.status === 'Connected' ? 'Succeed' : 'SucceedOffline';
    const serverTimeStamp = gatewayStamp(who.world, moved);
    toAsker(who, 'editNexoraLocation-res', { result, g: { ...offsets, status: moved.status }, serverTimeStamp });
  },
} satisfies Answers;

/** Fields that a new gateway doesn't have yet. */
const unset = { rPhour: undefined, rFhour: undefined, txp: undefined, IP: undefined };

/** The time zone that the user has chosen, or else that of the place. */
const offsetsIn = ({ rawOffset, coord }: Pick<GatewayRecord, 'rawOffset' | 'coord'>) =>
  typeof rawOffset === 'number' ? { rawOffset, dstOffset: 0 } : offsetsAt(coord);

/** The ID has no check digits if the command is sent again with a time zone. */
function newGatewayId({ macaddr }: Commands['addNexora'], { user, owner, world }: Caller): string {
  if (!mayAct(user, owner)) throw new Refusal('denied');
  const kind = macaddr.length === 16 ? 'gateway' : kindOf(macaddr);
  if (kind === undefined) throw new Refusal('InvalidID');
  if (kind !== 'gateway') throw new Refusal(kind === DeviceType.extender ? 'extID' : 'pendravelID');
  const id = bareId(macaddr);
  if (world.owners.some(({ nexora }) => nexora.some((one) => one.macaddr === id))) throw new Refusal('gUserExistError');
  return id;
}
