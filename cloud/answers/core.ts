import type { GatewayRecord } from '../../src/protocol/records.ts';
import { deviceList } from '../device-list.ts';
import { findDevice, findGateway } from '../find.ts';
import { toAsker } from '../server/phones.ts';
import { gatewayStamp, offsetsAt, setOffsets } from '../simulation/gateway-time.ts';
import type { Answers } from './answer.ts';

export const core = {
  getAllDevices(_, who) {
    toAsker(who, 'getAllDevices-res', deviceList(who));
  },

  nexoraLocalTime(text, who) {
    const { macaddr, rawOffset, dstOffset = 0 } = JSON.parse(text) as GatewayRecord;
    const gateway = findGateway(who, { gMacaddr: macaddr });
    const offsets = typeof rawOffset === 'number' ? { rawOffset, dstOffset } : offsetsAt(gateway.coord);
    if (!offsets) return toAsker(who, 'inputLocalTime2', { gMacAddr: macaddr });
    setOffsets(who.world, gateway, offsets);
    const result = gateway.status === 'Not connected' ? 'SucceedOffline' : 'Succeed';
    const serverTimeStamp = gatewayStamp(who.world, gateway);
    toAsker(who, 'nexoraLocalTime-res', { result, gMacaddr: macaddr, ...offsets, serverTimeStamp });
  },

  /** Restores the duration of a new watering: it was lost with the end report of the one that it has replaced. */
  resetManualMode({ duration, ...address }, who) {
    findDevice(who, address).device.manualMode[0].duration = duration;
  },

  /** There is no push service here that would have to forget the phone. */
  deletePlayerId() {},
} satisfies Answers;
