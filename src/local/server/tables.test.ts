import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { device, GATEWAY, gateway, keepTree } from '@fixtures/garden';
import { lastPayload } from '@fixtures/socket';
import { commandOverrides, isAwaited, sendSocketCmd } from '@/app/link/commands';
import { dispatch } from '@/app/link/link';
import { popUps } from '@/app/screen/pop-ups';
import { localEvents } from '@/local-server-events';
import type { Command } from '@/protocol/commands';
import type { ServerEvent } from '@/protocol/events';
import { Lan, words } from '@/services/texts';
import { localCommandOverrides } from './command-overrides';

const OUTLET = 'D000000000000001_2';
const atGateway = { gId: 'key', gMacaddr: GATEWAY };
const atDevice = { gMacaddr: GATEWAY, tMacaddr: OUTLET };
const alarming = { _id: 'key', gId: GATEWAY, tId: OUTLET };

const send = (command: Command, payload: object, periods?: number) =>
  sendSocketCmd(command, payload as never, { about: GATEWAY, periods });
const hear = (event: string, message: object) => dispatch(localEvents, event as ServerEvent, message as never);
const successes = () => popUps.filter(({ props }) => props.title === Lan.successTile).map(({ props }) => props.text);

beforeAll(() => void Object.assign(commandOverrides, localCommandOverrides));
beforeEach(() => keepTree(gateway([device({ macaddr: OUTLET })], { _id: 'key' })));

it.each<[Command, object, string]>([
  ['editNexoraName', { ...atGateway, name: 'Shed' }, Lan.gwNameOk],
  ['editPendravelName', { ...atDevice, name: 'Beds' }, Lan.pnNameOk],
  ['editPendravelLocation', { ...atDevice, location: 'Yard' }, Lan.pnLocOk],
  ['changeEmail', { email: 'new@example.com' }, words.emailChaOk],
  ['changeSubAlarm', { ...alarming, alarm: 'noWaterAF', flag: true }, Lan.osucceed],
  ['dischargeAlarm', { ...alarming, alarm: 'noWater' }, Lan.dismissAlert],
  ['dischargePipeCheckAlarm', { ...atDevice, alarm: 'pbFlag' }, Lan.dismissAlert],
  ['saveAlarmEmail', { gId: 'key', email2: '', email3: '' }, Lan.alertEmailOk],
  ['editWf', { ...atGateway, wf: 2.5 }, Lan.wpu],
  ['editWd', { ...atGateway, wd: 'M' }, words.wdi],
])("the success of %s is told, but not another phone's, and no refusal", (command, payload, text) => {
  hear(`${command}-res`, { ...payload, result: 'Succeed' });
  for (const result of ['Fail', 'Succeed']) {
    expect(successes()).toEqual([]);
    send(command, payload);
    hear(`${command}-res`, { result });
  }
  expect(successes()).toEqual([text]);
});

it.each([
  [{ status: true }, [Lan.osucceed]],
  [{ status: false }, []],
  [{ status: true, tId: undefined }, []],
])('the fall alert has been switched on only once the device says so: %j', (report, texts) => {
  send('activateAcc', { ...alarming, status: true });
  hear('activateAcc-res', { result: 'Succeed' });
  expect(successes()).toEqual([]);
  hear('accFnStatus', { ...alarming, ...report });
  expect(successes()).toEqual(texts);
});

it.each<[Command, asked: object, sent: object, seconds: number]>([
  ['removePendravel', { gMacaddr: GATEWAY, tMacaddr: OUTLET.slice(0, 16), tIndex: 0 }, { tMacaddr: OUTLET }, 90],
  ['editWf', { wf: 2.5 }, { wf: '2.50' }, 90],
  ['editRainfallTH', {}, {}, 10],
  ['pendravelPERTest', {}, {}, 50],
])('%s goes out in the form of this page', (command, asked, sent, seconds) => {
  send(command, asked, 9);
  expect(lastPayload(command)).toMatchObject(sent);
  vi.advanceTimersByTime(seconds * 1000 - 1);
  expect(isAwaited(command)).toBe(true);
  vi.advanceTimersByTime(1);
  expect(isAwaited(command)).toBe(false);
});
