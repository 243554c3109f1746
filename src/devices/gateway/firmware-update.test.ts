/*
 * Plays firmware updates through from the user's consent to the gateway's restart, with server
 * messages fed in by `hear` and the commands sent in return checked. The phone that asked for an
 * update restarts the gateway afterwards; other phones only show the progress. Several tests clear
 * the main state midway to imitate a new start of the app, which must not lose or wrongly revive
 * that role. Time is moved by hand, so silence and time-outs are tested to the second.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { device, gateway, GATEWAY, home, keepTree } from '@fixtures/garden';
import { answer, texts, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { lastPayload, linked, sentCommands } from '@fixtures/socket';
import { jump, wait } from '@fixtures/time';
import { forgetAwaited } from '@/app/link/commands';
import { resetMainState } from '@/app/screen/main-state';
import { overlayText } from '@/app/screen/overlay';
import { popUps } from '@/app/screen/pop-ups';
import { moveDevice } from '@/devices/inventory/move-device';
import { gatewayOf } from '@/services/account';
import { Lan, words } from '@/services/texts';
import { isUpgrading, restartGateway, updateFirmware, upgradeProgress } from './firmware-update';
import { changeGatewaySetting, changeWeatherExpiry } from './gateway-settings';

const progress = () => upgradeProgress(home());

/**
 * The update isn't awaited, because it waits for answers that are given only on the next lines. A
 * second pop-up doesn't come in every case, so it is answered only if one is open.
 */
async function upgrade(which = home()): Promise<void> {
  void updateFirmware(which);
  await answer(true);
  if (popUps.length) await answer(true);
}

beforeEach(() => keepTree(gateway([], { _id: 'home', gVer: 'B050100' }), gateway([], { macaddr: 'A2', _id: 'other' })));

// The letter alone doesn't decide the store: B050001 goes to C, but B040100 to A.
it.each([
  ['A040100', 'B'],
  ['B050001', 'C'],
  ['B040100', 'A'],
  ['C040100', 'B'],
  ['H040100', 'G'],
])('%s takes new firmware into store %s', async (gVer, dataStore) => {
  home().gVer = gVer;
  await upgrade();
  expect(lastPayload('downloadFwFromApp')).toMatchObject({ dataStore, gMacaddr: GATEWAY });
});

it.each([
  [{ gVer: 'S040417' }, Lan.gverInfo],
  [{ gVer: 'S030000', hideVer: true }, Lan.gverInfo],
  [{ gVer: 'S030000' }, Lan.gverErr2],
  [{ gVer: 'A030000', status: 'Not connected' as const }, Lan.gverErr1],
])('sends no firmware to a gateway with %j', async (fields, text) => {
  Object.assign(home(), fields);
  await upgrade();
  expect(sentCommands()).toEqual([]);
  // For the rows with `gverInfo` only the absence of a command is checked.
  if (text !== Lan.gverInfo) expect(told()).toBe(text);
});

it('restarts its gateway also if the app was started anew before the first answer', async () => {
  await upgrade();
  // Both the main state and the list of awaited commands are emptied, yet the restart must still
  // follow. What marks the update as this phone's own therefore has to outlive both.
  resetMainState();
  forgetAwaited();
  hear('downloadFwFromApp-res', { result: 'Succeed', gMacaddr: GATEWAY });
  hear('updateFirmwareSucceed', {});
  expect(sentCommands()).toEqual(['downloadFwFromApp', 'rebootGW']);
});

it('follows the transfer, also after a new start of the app, and then restarts the gateway', async () => {
  await upgrade();
  expect(progress()).toBeUndefined();
  hear('downloadFwFromApp-res', { result: 'Succeed', gMacaddr: GATEWAY });
  expect(progress()).toBe(`${Lan.wait}...`);
  resetMainState();
  hear('downloadFwFromApp-res', { result: 'progress', gMacaddr: GATEWAY, cur: 3, total: 20 });
  expect(progress()).toBe('3/20');
  // This message names no gateway, so the one to restart must be known from the earlier reports.
  hear('updateFirmwareSucceed', {});
  expect(lastPayload('rebootGW')).toEqual({ _id: 'home', gMacaddr: GATEWAY });
  hear('rebootGW-res', { result: 'Succeed' });
  expect([progress(), told()]).toEqual([undefined, Lan.gverOk]);

  // The same answer now gives `rbOk` instead of `gverOk`: the finished update must leave no mark
  // that turns a plain restart into the end of an upgrade.
  restartGateway(home());
  hear('rebootGW-res', { result: 'Succeed' });
  expect(told()).toBe(Lan.rbOk);
});

// `upgrade` is never called here, so the reports belong to someone else's update. Its success
// clears the progress without a restart, and its failure opens no pop-up.
it("shows another phone's update, and leaves the rest to that", async () => {
  hear('downloadFwFromApp-res', { result: 'progress', gMacaddr: GATEWAY, cur: 1, total: 20 });
  expect([progress(), upgradeProgress(gatewayOf('A2')!)]).toEqual(['1/20', undefined]);
  hear('updateFirmwareSucceed', {});
  expect([progress(), sentCommands()]).toEqual([undefined, []]);
  hear('updateFirmwareFailed', { errType: 2, idxOfPkt: 7 });
  expect(popUps).toEqual([]);
  await updateFirmware(home());
  expect(told()).toBe(Lan.gverErr2);
});

it.each(['gOffline', 'Fail'])(
  'restarts no gateway for a later update once its own has ended with %s',
  async (result) => {
    await upgrade();
    hear('downloadFwFromApp-res', { result, gMacaddr: GATEWAY });
    // The gateway is set to connected again, so that its being offline can't be the reason why no
    // restart is sent.
    home().status = 'Connected';
    resetMainState();
    hear('updateFirmwareSucceed', {});
    expect(sentCommands()).toEqual(['downloadFwFromApp']);
  },
);

it('starts no upgrade while another is under way, and restarts the gateway that has had its own', async () => {
  await upgrade();
  hear('downloadFwFromApp-res', { result: 'progress', gMacaddr: GATEWAY, cur: 1, total: 20 });
  // The second gateway gets the same version as the first, which is known to be upgradable, so
  // only the running update can stand in the way.
  await upgrade(Object.assign(gatewayOf('A2')!, { gVer: 'B050100' }));
  expect(told()).toBe(words.upgradeUnderWay);
  hear('updateFirmwareSucceed', {});
  expect(sentCommands()).toEqual(['downloadFwFromApp', 'rebootGW']);
  expect(lastPayload('rebootGW')).toMatchObject({ gMacaddr: GATEWAY });
});

it.each<[string, () => unknown]>([
  ['restart', () => restartGateway(home())],
  ['setting', () => changeGatewaySetting(home(), { item: 'LOff', value: 1 })],
  ['lifetime of weather data', () => changeWeatherExpiry(home(), 43_200)],
  [
    'device from another gateway',
    async () => {
      const hedge = device({ macaddr: 'D9' });
      gatewayOf('A2')!.pendravel = [hedge];
      // The device would move to the gateway that is taking firmware. The call isn't awaited, as
      // it needs the answer on the next line to choose that gateway.
      void moveDevice(gatewayOf('A2')!, hedge);
      await answer(GATEWAY);
    },
  ],
])('no %s makes a gateway restart while it takes firmware', async (_, ask) => {
  // One progress report is enough to block these actions, even though this phone didn't start the
  // update.
  hear('downloadFwFromApp-res', { result: 'progress', gMacaddr: GATEWAY, cur: 1, total: 20 });
  await ask();
  expect([told(), sentCommands()]).toEqual([words.upgradeUnderWay, []]);
});

it('a failure before the first part ends the wait', async () => {
  await upgrade();
  hear('downloadFwFromApp-res', { result: 'Succeed', gMacaddr: GATEWAY });
  hear('updateFirmwareFailed', { errType: 2, idxOfPkt: 0 });
  expect(overlayText.value).toBeUndefined();
  // The extra 30 seconds show that no timer of the ended wait is left to add a second message.
  vi.advanceTimersByTime(30_000);
  expect(texts()).toEqual([`${Lan.gverErr2} 2, 0`]);
});

it.each<[string, () => unknown]>([
  ['its first part takes long', () => {}],
  ['this phone sleeps', () => jump(300)],
  [
    'this phone has no link',
    async () => {
      // These 300 seconds are more than the 120 that end a silent update below, so time without a
      // link must not count as silence. The further 60 seconds stay under that limit.
      linked.value = false;
      await wait(300);
      linked.value = true;
    },
  ],
])('tells nobody to power cycle a gateway that is writing while %s', async (_, happen) => {
  await upgrade();
  hear('downloadFwFromApp-res', { result: 'Succeed', gMacaddr: GATEWAY });
  await happen();
  await wait(60);
  expect([isUpgrading(), texts()]).toEqual([true, []]);
});

describe('after two minutes without a report', () => {
  const hearPart = (cur: number) =>
    hear('downloadFwFromApp-res', { result: 'progress', gMacaddr: GATEWAY, cur, total: 20 });

  // At 119 seconds the update still counts as running; one more second ends it on both phones, but
  // only the asking one shows `gverErr3`. A success that comes afterwards restarts nothing, even
  // once the main state is cleared.
  it.each([true, false])('nothing is under way; only the phone that asked says so (%s)', async (isMine) => {
    if (isMine) await upgrade();
    hearPart(17);
    await wait(119);
    expect([progress(), isUpgrading()]).toEqual(['17/20', true]);
    await wait(1);
    expect([progress(), isUpgrading(), texts()]).toEqual([undefined, false, isMine ? [Lan.gverErr3] : []]);
    resetMainState();
    hear('updateFirmwareSucceed', {});
    expect(sentCommands()).toEqual(isMine ? ['downloadFwFromApp'] : []);
  });

  it('an update that is heard of again goes on', async () => {
    await upgrade();
    hearPart(17);
    await wait(120);
    // A new part after the time-out takes the failure message away and gives the phone its role
    // back, so this time the success does lead to a restart.
    hearPart(18);
    expect([progress(), texts()]).toEqual(['18/20', []]);
    hear('updateFirmwareSucceed', {});
    expect(lastPayload('rebootGW')).toMatchObject({ gMacaddr: GATEWAY });
  });
});

it('does not wait for ever', async () => {
  await upgrade();
  hear('downloadFwFromApp-res', { result: 'progress', gMacaddr: GATEWAY, cur: 20, total: 20 });
  hear('updateFirmwareSucceed', {});
  expect(progress()).toBe(`${Lan.rebooting}...`);
  // No answer to the restart command arrives. After 10 seconds the wait ends with `gverErr3`, and
  // the progress text goes away.
  vi.advanceTimersByTime(10_000);
  expect([progress(), told()]).toEqual([undefined, Lan.gverErr3]);
});
