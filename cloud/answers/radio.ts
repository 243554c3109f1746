import type { GatewayRecord } from '../../src/protocol/records.ts';
import { findDevice, findGateway, needOnline } from '../find.ts';
import { toAll, toAsker } from '../server/phones.ts';
import { setDeviceOnline } from '../simulation/contact.ts';
import { topologyOf } from '../simulation/topology.ts';
import { Refusal, type Answers } from './answer.ts';

const SCAN_TAKES = 2000;
const RESTART_AFTER = 5000;
const TEST_TAKES = 30_000;

/** Noise around every gateway, from channel 11 to 26. */
const noise = [30, 90, 120, 200, 140, 170, 90, 60, 80, 12, 40, 60, 90, 140, 75, 210];

/** The channel of each gateway's radio, if it isn't the usual one. */
const channels = new WeakMap<GatewayRecord, number>();
const channelOf = (gateway: GatewayRecord): number => channels.get(gateway) ?? 15;

/** The radio that joins a gateway and its devices. */
export const radio = {
  getCdInfo({ gId }, who) {
    const gateway = findGateway(who, { gId });
    toAsker(who, 'getCdInfo-res', { nwkChannel: gateway.status === 'Connected' ? channelOf(gateway) : 0 });
  },

  rebootCD({ gMacaddr }, who) {
    const { world, owner } = who;
    const gateway = findGateway(who, { gMacaddr });
    needOnline(gateway);
    toAsker(who, 'rebootCD-res', { result: 'Succeed' });
    const devices = (gateway.pendravel ?? []).filter(({ status }) => status === 'Connected');
    for (const [online, ms] of [[false, RESTART_AFTER] as const, [true, 2 * RESTART_AFTER] as const]) {
      world.clock.after(ms, () => devices.forEach((one) => setDeviceOnline({ world, owner, gateway }, one, online)));
    }
  },

  editTxPower({ _id, txp }, who) {
    const gateway = findGateway(who, { _id });
    if (!(txp >= 13 && txp <= 21)) throw new Refusal('invalid');
    gateway.txp = txp;
    toAsker(who, 'editTxPower-res', { result: 'Success' });
  },

  scanChannel({ gMacaddr }, who) {
    const gateway = findGateway(who, { gMacaddr });
    needOnline(gateway);
    const message = { result: 'Succeed', ED: noise, channel: channelOf(gateway) };
    who.world.clock.after(SCAN_TAKES, () => toAsker(who, 'scanChannel-res', message));
  },

  setChannel({ gMacaddr, channel }, who) {
    const gateway = findGateway(who, { gMacaddr });
    needOnline(gateway);
    if (!(channel >= 11 && channel <= 26)) throw new Refusal('invalid');
    channels.set(gateway, channel);
    toAsker(who, 'setChannel-res', { result: 'Succeed', channel });
  },

  fetchTopo({ gId }, who) {
    const gateway = findGateway(who, { gId });
    const statesOf = (devices: { macaddr: string; signal?: number; status: string }[] = []) =>
      devices.map(({ macaddr, signal = 0, status }) => ({
        tId: macaddr,
        signal,
        sta: status === 'Connected' ? 'c' : 'd',
      }));
    toAsker(who, 'fetchTopo-res', {
      result: 'Succeed',
      gId: gateway.macaddr,
      topo: JSON.stringify(topologyOf(gateway)),
      gSta: gateway.status,
      dev: { pendravel: statesOf(gateway.pendravel), ext: statesOf(gateway.ext), dWexlet: statesOf(gateway.dWexlet) },
    });
  },

  pendravelPERTest({ gMacaddr, tMacaddr }, who) {
    const { gateway } = findDevice(who, { gMacaddr, tMacaddr });
    needOnline(gateway);
    for (let ms = 5000; ms <= TEST_TAKES; ms += 5000) {
      const pktSend = ms / 500;
      const counts = { pktSend, pktRecv: Math.round(pktSend * 0.95), running: ms < TEST_TAKES };
      const message = { result: 'Succeed', gMacaddr, tMacaddr, ...counts };
      who.world.clock.after(ms, () => toAll(who, 'pendravelPERTest-res', message));
    }
  },
} satisfies Answers;
