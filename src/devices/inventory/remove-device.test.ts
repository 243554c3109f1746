import { beforeEach, describe, expect, it } from 'vitest';
import { device, gateway, GATEWAY, home, keepTree } from '@fixtures/garden';
import { answer, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { lastPayload, sent, sentCommands } from '@fixtures/socket';
import { wholeId } from '@/app/garden/device-id';
import { selectDevice } from '@/app/garden/shown';
import { openPanel, showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { editButtonDuration, editButtonLockout } from '@/devices/details/manual-button';
import { askToPause, pausePlans, type PauseTarget } from '@/plans/pause/pausing';
import { DeviceType } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';
import { Lan, words } from '@/services/texts';
import { changeInstantSwitch, sendInstantDraft } from '@/watering/instant/instant-switch';
import { editDeviceLocation } from './device-location';
import { hideDevice } from './hiding';
import { moveDevice } from './move-device';
import { editDeviceName } from './names';
import { removeDevice } from './remove-device';

const [ORCHARD, CABIN] = ['AAAA000000000002', 'AAAA000000000003'];
const [LAWN, TWIN, PIPE] = ['D000000000000001', 'D000000000000002', 'D000000000000003'];
const orchard = () => gatewayOf(ORCHARD)!;
const named = (name: string): EndDeviceRecord => home().pendravel!.find((one) => one.name === name)!;
const names = (id: string) => gatewayOf(id)!.pendravel!.map(({ name }) => name);

beforeEach(() => {
  const twin = { tType: DeviceType.twinTapTimerN32 };
  const devices = [
    device(),
    device({ ...twin, macaddr: `${TWIN}_1`, name: 'Left' }),
    device({ ...twin, macaddr: `${TWIN}_2`, name: 'Right' }),
    device({ macaddr: `${PIPE}_1`, name: 'Pipe', tType: DeviceType.valveController1N32 }),
  ];
  keepTree(
    gateway(devices, { chainSC: [true], chainIdx: 2 }),
    gateway([], { macaddr: ORCHARD, name: 'Orchard' }),
    gateway([], { macaddr: CABIN, name: 'Cabin', gVer: 'S040100' }),
  );
});

describe('removing', () => {
  async function remove(name: string): Promise<void> {
    void removeDevice(home(), named(name));
    await answer(true);
  }

  it('shows the whole ID, and takes all outlets of the device that was meant, wherever it stands by then', async () => {
    const id = wholeId(named('Left'));
    void removeDevice(home(), named('Left'));
    expect(popUps[0].props.subtitle).toBe(`ID: ${id}`);
    await answer(true);
    expect(lastPayload('removePendravel')).toMatchObject({ gIndex: 0, tMacaddr: TWIN, tIndex: 1, rm: true });
    home().pendravel!.reverse();
    hear('removePendravel-res', { result: 'SucceedOffline', rm: true, t: 27, gIndex: 0, tIndex: 1 });
    expect([names(GATEWAY), told()]).toEqual([['Pipe', 'Lawn'], Lan.rmPnOk_1]);
  });

  it('drops the shortcuts of a gateway with its last device, and closes the page of a device that is gone', () => {
    home().pendravel!.splice(1);
    showDeviceList();
    selectDevice(named('Lawn'));
    openPanel('device');
    hear('removePendravel-res', { result: 'Succeed', rm: true, gMacaddr: GATEWAY, tMacaddr: LAWN });
    expect(home()).toMatchObject({ pendravel: [], chainSC: [], chainIdx: 0 });
    expect([shownPanel.value, told()]).toEqual(['deviceList', words.deviceGone]);
  });

  it('closes a form of the device that stands over the list', () => {
    void editDeviceName(named('Lawn'));
    hear('removePendravel-res', { result: 'Succeed', rm: true, gMacaddr: GATEWAY, tMacaddr: LAWN });
    expect([popUps.length, told()]).toEqual([1, words.deviceGone]);
  });

  it('asks for the device list when another phone tells only places', () => {
    hear('removePendravel-res', { result: 'Succeed', rm: true, t: 0, gIndex: 0, tIndex: 0 });
    expect([names(GATEWAY).length, sentCommands(), popUps.length]).toEqual([4, ['getAllDevices'], 0]);
  });

  it.each(['Left', 'Pipe'])('leaves the zone valve %s with its master valve', (name) => {
    const slaveV = [`${TWIN}_2`, `${PIPE}_1`];
    Object.assign(named('Lawn'), { currentMode: 'Z', slaveV });
    void removeDevice(home(), named(name));
    expect(told()).toMatchObject({ markup: `${Lan.masterValveErr1}Lawn${Lan.masterValveErr2}` });
    expect(popUps).toHaveLength(1);
  });

  it('sends nothing when another phone was quicker, and keeps the device when the server refuses', async () => {
    void removeDevice(home(), named('Lawn'));
    hear('removePendravel-res', { result: 'Succeed', rm: true, gMacaddr: GATEWAY, tMacaddr: LAWN });
    await answer(true);
    expect([sentCommands(), told()]).toEqual([[], words.deviceGone]);
    await remove('Pipe');
    hear('removePendravel-res', { result: 'odd', errMsg: 'Busy', rm: true });
    expect([told(), names(GATEWAY)]).toEqual([`${Lan.add_pn_err_5}odd. Busy`, ['Left', 'Right', 'Pipe']]);
  });
});

describe('moving', () => {
  async function move(name: string, target = ORCHARD): Promise<void> {
    void moveDevice(home(), named(name));
    await answer(target);
  }

  it('takes all outlets with their plans to the other gateway, where they have yet to connect', async () => {
    Object.assign(named('Right'), { currentMode: 'Z', slaveV: [LAWN], timerMode: [{ name: 'Summer' }] });
    await move('Left');
    expect(lastPayload('movePendravel')).toMatchObject({ tMacaddr: TWIN, targetGindex: 1, targetGmacaddr: ORCHARD });
    hear('movePendravel-res', { result: 'Succeed', gIndex: 0, targetGindex: 1, tMacaddr: TWIN, t: 27 });
    expect([names(GATEWAY), names(ORCHARD), told()]).toEqual([['Lawn', 'Pipe'], ['Left', 'Right'], Lan.movepn8]);
    expect(orchard().pendravel![1]).toMatchObject({
      status: 'Not connected',
      currentMode: 'N',
      slaveV: [],
      timerMode: [{ name: 'Summer' }],
    });
  });

  it('names the addresses that the new gateway does not tell of faults', async () => {
    Object.assign(home(), { email2: 'sam@example.com', email3: 'ann@example.com' });
    orchard().email2 = 'ann@example.com';
    await move('Lawn');
    hear('movePendravel-res', { result: 'Succeed', gIndex: 0, targetGindex: 1, tMacaddr: LAWN, t: 28 });
    expect(told()).toContain('Emails about faults at Orchard do not go to sam@example.com.');
  });

  it('waits for every outlet to be idle', () => {
    Object.assign(named('Right'), { onDuration: 3, total: 5 });
    void moveDevice(home(), named('Left'));
    expect([told(), popUps.length]).toEqual([`Right: ${Lan.stopW}`, 1]);
  });

  it('refuses a gateway that is full or too old', async () => {
    await move('Pipe', CABIN);
    expect(told()).toBe(Lan.movepn10);
    orchard().pendravel = Array.from({ length: 15 }, (_, index) => device({ macaddr: `D0000000000001${10 + index}` }));
    await move('Lawn');
    expect([told(), sentCommands()]).toEqual([Lan.maxPN, []]);
  });

  it.each([
    ['editPendravelName', editDeviceName, 'Roses'],
    ['editPendravelLocation', editDeviceLocation, 'Shed'],
    ['editSafeDur', editButtonDuration, '7'],
    ['editChildLock', editButtonLockout, 2],
    ['hideDevice', (one) => hideDevice(one, true), true],
    ['removePendravel', (one) => removeDevice(home(), one), true],
    ['movePendravel', (one) => moveDevice(home(), one), CABIN],
    ['activateManualMode', (one) => changeInstantSwitch(home(), one, 'on'), sendInstantDraft],
    ['pausePlan', askToPause, () => pausePlans(popUps[0].props.target as PauseTarget, { preset: 24, own: 1 })],
  ] as [string, (one: EndDeviceRecord) => unknown, unknown][])(
    'sends %s to the new gateway when another phone has moved the device under its pop-up',
    async (command, open, result) => {
      const lawn = Object.assign(named('Lawn'), { tType: DeviceType.tapTimer });
      if (command === 'pausePlan') lawn.currentMode = 'T';
      orchard()._id = ORCHARD;
      open(lawn);
      hear('movePendravel-res', { result: 'Succeed', gMacaddr: GATEWAY, targetGmacaddr: ORCHARD, tMacaddr: LAWN });
      lawn.status = 'Connected';
      await (typeof result === 'function' ? (result as () => unknown)() : answer(result));
      expect(sent.map(({ command, payload }) => [command, payload.gId ?? payload.gMacaddr])).toEqual([
        [command, ORCHARD],
      ]);
    },
  );

  it('keeps an open page on its device when another phone moves that', () => {
    showDeviceList();
    selectDevice(named('Lawn'));
    openPanel('device');
    const reply = { result: 'Succeed', gMacaddr: GATEWAY, targetGmacaddr: ORCHARD, tMacaddr: LAWN, t: 28 };
    hear('movePendravel-res', reply);
    expect([shownPanel.value, names(ORCHARD), popUps.length]).toEqual(['device', ['Lawn'], 0]);
  });
});
