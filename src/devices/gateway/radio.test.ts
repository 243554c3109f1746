/*
 * Plays a gateway's radio settings, channel scan and packet test through from the user's action to
 * the server's answer. The usual order is to call the action, feed the answer in with `hear`, then
 * look at the pop-up, the panel or the stored record. That order matters: the handlers treat an
 * answer differently when no command of this phone is waiting for it. The packet tests also move
 * fake time forward, because their outcome depends on whether an answer came before the time-out.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { device, gateway, GATEWAY, home, keepTree } from '@fixtures/garden';
import { answer, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { lastPayload, sentCommands } from '@fixtures/socket';
import type { TextQuestion } from '@/app/input/ask-for-text';
import { openPanel, showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { fillIn } from '@/i18n/fill-in';
import { Lan, words } from '@/services/texts';
import { changeChannel, channelScan, ratedChannels, scanChannels } from './channel-scan';
import { linkQuality, packetTest, startPacketTest } from './packet-test';
import { editSendingPower, fetchRadioChannel, restartRadio } from './radio';

beforeEach(() => {
  // The power of 19 is the value that a failed change must leave in place.
  keepTree(gateway([device()], { _id: 'home', txp: 19 }));
  showDeviceList();
});

it('tells the channel, or that there was none, and nothing that nobody asked for', () => {
  // Nothing was asked yet, so the handler has no `sent` command and stays silent.
  hear('getCdInfo-res', { nwkChannel: 15 });
  expect(popUps).toEqual([]);
  // Channel 0 stands for no channel: it is falsy, so the handler takes its error branch.
  for (const [nwkChannel, text] of [[15, `${Lan.wzc}15${Lan.wzc2}`] as const, [0, Lan.aft] as const]) {
    fetchRadioChannel(home());
    hear('getCdInfo-res', { nwkChannel });
    expect(told()).toBe(text);
  }
});

it.each([
  [fetchRadioChannel, Lan.gocd],
  [restartRadio, Lan.gor],
  [scanChannels, Lan.gOfflineMsg],
])('leaves a gateway alone that is not quite there', (action, refusal) => {
  // A gateway without its time is refused just as one that is offline, and each action has its own
  // text for that.
  home().status = 'Not synced';
  action(home());
  expect([sentCommands(), told()]).toEqual([[], refusal]);
});

// The second row has an `info`, which is shown in place of the result. The third has none, so the
// bare result code is shown.
it.each([
  [{ result: 'Succeed' }, Lan.rwmf],
  [{ result: 'Fail', info: 'Busy' }, 'Busy'],
  [{ result: 'gNotMatch' }, 'gNotMatch'],
])('tells how the restart of the radio went, if this phone asked for it: %j', (reply, text) => {
  // The same answer is heard twice, first with no command waiting and then after one, so that the
  // request alone makes the difference.
  hear('rebootCD-res', reply);
  expect(popUps).toEqual([]);
  restartRadio(home());
  hear('rebootCD-res', reply);
  expect(told()).toBe(text);
});

it('keeps the transmit power until the gateway has a new one', async () => {
  // The promise stays pending until the pop-up is answered, so awaiting it here would block the
  // test.
  void editSendingPower(home());
  const { check } = popUps[0].props.question as TextQuestion;
  // 12 and 22 lie just outside the range, and a fraction is refused even within it. For a valid
  // number `check` returns undefined, and both limits, 13 and 21, are valid.
  expect(['12', '22', '0', '', '15.5'].map(check)).toEqual(Array(5).fill(Lan.txInfo2));
  expect(['13', '21'].map(check)).toEqual([undefined, undefined]);
  // Awaiting the answer lets the function go on after its question and send the command; a reply
  // heard earlier would find none waiting.
  await answer('21');
  hear('editTxPower-res', { result: 'Fail', info: 'Busy' });
  expect([home().txp, told()]).toEqual([19, 'Busy']);
});

/**
 * Builds the 16 readings of a scan: index 0 is channel 11, index 15 is channel 26. A channel that
 * is not named gets 255, the noisiest value here.
 */
const noise = (told: Record<number, number>) => Array.from({ length: 16 }, (_, index) => told[index + 11] ?? 255);

it('rates the channels that suit a gateway, the quietest first', () => {
  // Channel 12 is the quietest but missing from the result, as it is not among those that suit. A
  // reading of 100 gives 61, which fits (255 - 100) / 255 = 60.8 %. Equal ratings stay in the
  // order of their channels.
  const rated = ratedChannels(noise({ 12: 0, 15: 100, 20: 100, 25: 2 }));
  expect(rated.map(({ channel, quality }) => `${channel}: ${quality}`)).toEqual([
    ...['25: 99', '15: 61', '20: 61', '11: 0', '26: 0'],
  ]);
  // Ten readings reach from channel 11 to 20, so 25 and 26 have none and are left out.
  expect(ratedChannels(Array<number>(10).fill(0)).map(({ channel }) => channel)).toEqual([11, 15, 20]);
});

it('shows a scan to whoever still waits for it, and marks the new channel', async () => {
  openPanel('gateway');
  scanChannels(home());
  // A scan that succeeds without readings counts as failed, and the user stays on the panel where
  // he was.
  hear('scanChannel-res', { result: 'Succeed', ED: [] });
  expect([told(), shownPanel.value]).toEqual([Lan.ofailtry, 'gateway']);

  scanChannels(home());
  hear('scanChannel-res', { result: 'Succeed', ED: noise({ 15: 0 }), channel: 11 });
  expect(shownPanel.value).toBe('channel');
  // These values make the device count as busy, so the question about the new channel starts with
  // a warning that names it.
  Object.assign(home().pendravel![0], { onDuration: 3, total: 5 });
  void changeChannel(15);
  expect(told()).toBe(`${fillIn(words.noStopMeanwhile, { names: 'Lawn' })}\n\n${Lan.newChannel0}`);
  await answer(true);
  expect(lastPayload('setChannel').channel).toBe(15);
  hear('setChannel-res', { result: 'Succeed', channel: 15 });
  expect(channelScan.currentChannel).toBe(15);

  // The user leaves for the device list before the result comes, and the late result must not pull
  // him away from there.
  scanChannels(home());
  showDeviceList();
  hear('scanChannel-res', { result: 'Succeed', ED: noise({}), channel: 15 });
  expect(shownPanel.value).toBe('deviceList');
});

// The percentage is rounded before it is graded: 179 of 200 is 89.5 %, becomes 90 and is
// excellent, while 78 of 200 is exactly 39 and misses the limit of 40. With no packet sent the
// result is 0, not a division by zero.
it.each([
  [200, 179, 90, 'excellent'],
  [200, 159, 80, 'veryGood'],
  [200, 79, 40, 'poor'],
  [200, 78, 39, 'veryPoor'],
  [0, 0, 0, 'veryPoor'],
] as const)('of %i packets %i arrive: %i %%, %s', (pktSend, pktRecv, percent, quality) => {
  const needsAdvice = percent < 90;
  expect(linkQuality({ pktSend, pktRecv })).toEqual({ percent, quality: Lan[quality], needsAdvice });
});

it('counts packets until the last answer, or until none comes', () => {
  const address = { gMacaddr: GATEWAY, tMacaddr: device().macaddr, result: 'Succeed' };
  startPacketTest(home(), device());
  hear('pendravelPERTest-res', { ...address, running: true, pktSend: 10, pktRecv: 9 });
  expect(packetTest.test).toMatchObject({ pktRecv: 9, running: true });
  // An answer with `running: true` doesn't end the wait. When the time is up, the counts so far
  // are dropped and the user is told.
  vi.advanceTimersByTime(55_000);
  expect([packetTest.test, told()]).toEqual([undefined, Lan.testErr2]);

  startPacketTest(home(), device());
  // `running: false` ends the wait, so the same 55 seconds now leave the result standing.
  hear('pendravelPERTest-res', { ...address, running: false, pktSend: 60, pktRecv: 60 });
  vi.advanceTimersByTime(55_000);
  expect(packetTest.test).toMatchObject({ pktRecv: 60, running: false });
});
