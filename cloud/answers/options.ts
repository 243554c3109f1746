import { gatewaySettings } from '../../src/protocol/gateway-messages.ts';
import { languages } from '../../src/protocol/languages.ts';
import type { NotificationSwitch } from '../../src/protocol/records.ts';
import { shareOf } from '../accounts.ts';
import { findGateway, needOnline } from '../find.ts';
import { toAll, toAsker, type Caller } from '../server/phones.ts';
import { restartGateway } from '../simulation/contact.ts';
import { need, Refusal, resultAt, type Answers } from './answer.ts';

const switches = ['wOnc', 'wOffc', 'rStc', 'tStc', 'gStc', 'tOff', 'fStc', 'afc', 'cLcp'];

/** What users set for themselves, and how gateways treat rain, sleep and history. */
export const options = {
  changeUserPara({ item, value }, who) {
    need(['tfm', 'iam'].includes(item) && typeof value === 'boolean');
    who.user[item] = value;
    toAsker(who, 'changeUserPara-res', { result: 'Succeed', item });
  },

  changeLan({ lan }, who) {
    need(languages.includes(lan));
    who.user.lan = lan;
    toAsker(who, 'changeLan-res', { result: 'Succeed' });
  },

  setPushEnabled({ pStc }, who) {
    need(typeof pStc === 'boolean');
    switchesOf(who).pStc = pStc;
    toAsker(who, 'setPushEnabled-res', { result: 'Succeed' });
  },

  setPushSwitch({ flag, value }, who) {
    need(switches.includes(flag) && typeof value === 'boolean');
    switchesOf(who)[flag] = value;
    toAsker(who, 'setPushSwitch-res', { result: 'Succeed', flag, value });
  },

  editRUnit({ gId, rUnit, tRain }, who) {
    const gateway = findGateway(who, { gId });
    need(rUnit === 'mm' || rUnit === 'inch');
    gateway.rUnit = rUnit;
    for (const { macaddr, rainP, rainF } of tRain) {
      const device = gateway.pendravel?.find((one) => one.macaddr === macaddr);
      if (device) Object.assign(device, { rainP, rainF });
    }
    toAll(who, 'editRUnit-res', { result: resultAt(gateway), gMacaddr: gateway.macaddr, rUnit, tRain });
  },

  editGwSetting({ gId, ...setting }, who) {
    const gateway = findGateway(who, { gId });
    const { item, value } = setting;
    need(gatewaySettings.includes(item));
    if (item !== 'frd') needOnline(gateway);
    Object.assign(gateway, { [item]: value });
    toAll(who, 'editGwSetting-res', { result: 'Succeed', gMacaddr: gateway.macaddr, item, value } as never);
    if (item !== 'frd') restartGateway({ world: who.world, owner: who.owner, gateway });
  },

  editTSleep({ gId, tsd }, who) {
    const gateway = findGateway(who, { gId });
    need(tsd === 'S' || tsd === 'P');
    gateway.tsd = tsd;
    toAll(who, 'editTSleep-res', { result: resultAt(gateway), gMacaddr: gateway.macaddr, tsd });
  },

  editWd({ gId, wd }, who) {
    const gateway = findGateway(who, { gId });
    need(wd === 'L' || wd === 'M');
    gateway.wd = wd;
    toAll(who, 'editWd-res', { result: 'Succeed', gMacaddr: gateway.macaddr, wd });
  },

  editWExp({ gMacaddr, wExp }, who) {
    const gateway = findGateway(who, { gMacaddr });
    needOnline(gateway);
    need([21_600, 43_200, 64_800, 86_280].includes(wExp));
    gateway.wExp = wExp;
    toAll(who, 'editWExp-res', { result: 'Succeed', gMacaddr, wExp });
    restartGateway({ world: who.world, owner: who.owner, gateway });
  },
} satisfies Answers;

/** An invitee has switches of its own for each inviter. */
function switchesOf({ user, owner }: Caller): Partial<NotificationSwitch> {
  const holder = user === owner ? owner : shareOf(owner, user);
  if (!holder) throw new Refusal('uNotFound');
  return holder;
}
