import { beforeEach, describe, expect, it, vi } from 'vitest';
import { device as deviceWith, GATEWAY, gateway as gatewayWith, home, keepTree } from '@fixtures/garden';
import { answer, texts, titles } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { sent, sentCommands } from '@fixtures/socket';
import { settled } from '@fixtures/time';
import { forgetAwaited } from '@/app/link/commands';
import { popUps } from '@/app/screen/pop-ups';
import type { EndDeviceRecord, GatewayRecord, RaisedAlarm } from '@/protocol/records';
import { account, gateways } from '@/services/account';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';
import { alertEmailForm, saveAlertEmails } from './alert-emails';
import { changeAlert, tellsFall, tellsFault } from './alert-switches';
import { dismissAlarm } from './dismissal';
import { raisedAlarms } from './raised-alarms';

const TWIN = 'D000000000000001';
const devices = () => gateways.value[0].pendravel!;
const [first, second, single] = [0, 1, 2].map((index) => () => devices()[index]);

/** A device with two outlets, and one without advanced flow monitoring. */
function open(fields: Partial<EndDeviceRecord> = {}, gateway: Partial<GatewayRecord> = {}): void {
  const twin = { tType: 27, tVer: 'P061035', fallAF: false, noWaterAF: false, ...fields } as const;
  const outlets = [1, 2].map((outlet) => deviceWith({ ...twin, macaddr: `${TWIN}_${outlet}` }));
  const other = deviceWith({ macaddr: 'D000000000000002', tType: 10, noWaterAF: false, ...fields });
  keepTree(gatewayWith([...outlets, other], { _id: 'g1', ...gateway }));
}

beforeEach(() => {
  localStorage.setItem('alarmIndication', 'true');
  open();
});

describe('the first alert', () => {
  it('comes after its explanation, the disclaimer and a word about the tap; the next one at once', async () => {
    localStorage.clear();
    session.set('pn5of', false);
    void changeAlert(single(), 'noWaterAF', true);
    expect(titles()).toEqual([Lan.fat]);
    await answer(true);
    expect(titles()).toEqual([Lan.disclaimer]);
    await answer(true);
    expect(sentCommands()).toEqual(['changePn5Of']);
    hear('changePn5Of-res', { result: 'Succeed' });
    await answer(true);
    expect(sentCommands()).toEqual(['changePn5Of', 'changeSubAlarm']);
    hear('changeSubAlarm-res', { result: 'Succeed' });
    await changeAlert(first(), 'fallAF', true);
    expect([popUps, sent.at(-1)]).toMatchObject([[], { command: 'activateAcc', payload: { status: true, t: 27 } }]);
  });

  it.each(['declined', 'refused', 'lost'])('stays off when the disclaimer is %s', async (how) => {
    session.set('pn5of', false);
    void changeAlert(single(), 'noWaterAF', true);
    await answer(how !== 'declined');
    if (how === 'refused') hear('changePn5Of-res', { result: 'busy', info: 'Later, please' });
    if (how === 'lost') vi.advanceTimersByTime(10_000);
    await settled();
    expect(titles()).toEqual(how === 'declined' ? [] : [Lan.errorTitle]);
    expect([session.get('pn5of'), tellsFault(single(), 'noWaterAF')]).toEqual(['false', false]);
  });
});

describe('the switch of an alert', () => {
  beforeEach(async () => {
    void changeAlert(single(), 'noWaterAF', true);
    await answer(true);
    forgetAwaited();
    sent.length = 0;
  });

  it.each(['refused', 'lost'])('shows what is asked for, and goes back when that is %s', async (how) => {
    await changeAlert(single(), 'noWaterAF', true);
    await changeAlert(first(), 'fallAF', true);
    const shown = () => [tellsFault(single(), 'noWaterAF'), tellsFall(first()), tellsFall(second())];
    expect(shown()).toEqual([true, true, true]);
    if (how === 'refused') {
      hear('changeSubAlarm-res', { result: 'busy' });
      hear('activateAcc-res', { result: 'busy' });
      expect(titles()).toEqual([Lan.errorTitle, Lan.errorTitle]);
    } else vi.advanceTimersByTime(60_000);
    expect(shown()).toEqual([false, false, false]);
  });

  it('for falls waits until the device has set up its sensor, and takes what the device says', async () => {
    await changeAlert(first(), 'fallAF', true);
    hear('activateAcc-res', { result: 'Succeed' });
    hear('accFnStatus', { gId: GATEWAY, tId: single().macaddr, t: 10, status: true });
    expect([first().fallAF, single().fallAF]).toEqual([false, true]);
    hear('accFnStatus', { gId: GATEWAY, tId: TWIN, t: 27, status: false });
    expect([tellsFall(first()), titles()]).toEqual([false, [Lan.errorTitle]]);
  });

  it.each([{ gId: GATEWAY }, { tId: TWIN }])('for falls has failed when the device tells only %j', async (ids) => {
    await changeAlert(first(), 'fallAF', true);
    hear('activateAcc-res', { result: 'Succeed' });
    hear('accFnStatus', { ...ids, t: 27, status: true });
    expect([tellsFall(first()), titles()]).toEqual([false, [Lan.errorTitle]]);
  });

  it('goes another way where the device does more by itself', async () => {
    open({ tType: 16, tVer: 'V411035' });
    await changeAlert(first(), 'noWaterAF', false);
    expect(sent.at(-1)).toMatchObject({ command: 'editPnp', payload: { field: 'noWaterAF', value: false } });
  });

  it('asks nothing of a device that waters with its other outlet, or is offline', async () => {
    second().total = -1;
    await changeAlert(first(), 'fallAF', false);
    expect([titles(), popUps[0].props.text]).toEqual([[Lan.note], Lan.stopW2]);
    open({ status: 'Not connected' });
    await changeAlert(first(), 'fallAF', false);
    expect([popUps[1].props.text, sent]).toEqual([Lan.gtol, []]);
  });
});

describe('an alarm is dismissed', () => {
  const raised = () => devices().map((one) => raisedAlarms(one).map(({ alarm }) => alarm));
  const dismiss = async (device: EndDeviceRecord, alarm: RaisedAlarm) => {
    void dismissAlarm(device, alarm);
    await answer(true);
  };

  it('at the device for which the user did it, whatever the lists look like by then', async () => {
    open({ fallFlag: true, noWater: true });
    await dismiss(first(), 'fallFlag');
    expect(sent[0].payload).toMatchObject({ _id: 'g1', gId: GATEWAY, alarm: 'fallFlag', tType: 27, adv: true });
    devices().reverse();
    hear('dischargeAlarm-res', { gId: GATEWAY, tId: `${TWIN}_1`, alarm: 'noWater', result: 'Succeed' });
    hear('dischargeAlarm-res', { result: 'Succeed' });
    expect(raised()).toEqual([['fallFlag', 'noWater'], ['noWater'], []]);
  });

  it('by a command of its own for the flow that the app watches, and stays when that fails', async () => {
    open({ pbFlag: true });
    await dismiss(single(), 'pbFlag');
    await dismiss(first(), 'pbFlag');
    expect(sentCommands()).toEqual(['dischargePipeCheckAlarm', 'dischargeAlarm']);
    hear('dischargePipeCheckAlarm-res', { result: 'busy', errMsg: 'Later' });
    hear('dischargeAlarm-res', { result: 'busy' });
    expect(texts()).toEqual([`${Lan.add_pn_err_5}busy. Later`, Lan.ofailtry]);
    expect(raised()).toEqual([['pbFlag'], ['pbFlag'], ['pbFlag']]);
  });
});

describe('the addresses for alerts', () => {
  it.each([
    [' ann@example.com ', ' ', undefined, undefined],
    ['ann@', 'x'.repeat(93) + '@test.org', `${Lan.invalidAlertE} 2`, `${Lan.invalidAlertE} 3`],
    ['OWNER@example.com', 'sam@example.com', Lan.duplicatedEmail, Lan.duplicatedEmail],
    ['ann@example.com', ' Ann@example.com', undefined, Lan.duplicatedEmail],
  ])('%j and %j', (email2, email3, problem2, problem3) => {
    session.set('email', 'owner@example.com');
    account.value!.invitee = [{ email: 'Sam@example.com', status: 'Accepted', gList: '' }];
    const form = alertEmailForm({ email2, email3 });
    form.isRight();
    expect(form.errors.value).toEqual({ email2: problem2, email3: problem3 });
  });

  it('are kept as they were sent, once the server has them', () => {
    saveAlertEmails(home(), { email2: ' ', email3: '' });
    expect(sent).toEqual([]);
    saveAlertEmails(home(), { email2: ' ann@example.com ', email3: '' });
    expect(home().email2).toBeUndefined();
    hear('saveAlarmEmail-res', { result: 'Succeed' });
    expect(home()).toMatchObject({ email2: 'ann@example.com', email3: '' });
  });
});
