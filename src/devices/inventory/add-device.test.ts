import { beforeEach, expect, it } from 'vitest';
import { device, GATEWAY, gateway, home, keepTree } from '@fixtures/garden';
import { answer, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { lastPayload, sentCommands } from '@fixtures/socket';
import { settled } from '@fixtures/time';
import { shown } from '@/app/garden/shown';
import { openPanel, showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { shownByKind } from '@/devices/list/device-choice';
import { checkGroupOf } from '@/protocol/check-group';
import { DeviceType } from '@/protocol/device-types';
import { gatewayOf, systemParameters } from '@/services/account';
import { Lan, words } from '@/services/texts';
import { addEnteredDevice, deviceToAdd } from './add-device';
import { deviceCount } from './device-records';

const CABIN = 'AAAA000000000002';
const NEW = 'D0000000000000F1';

const labelOf = (macaddr: string, tType: number) =>
  `${macaddr}${checkGroupOf(macaddr, tType)}`.match(/.{4}/g)!.join('-');

async function add(macaddr: string, tType: number, valve?: unknown): Promise<void> {
  deviceToAdd.macaddr = labelOf(macaddr, tType);
  void addEnteredDevice();
  await settled();
  if (popUps.length) await answer(valve);
}

const added = (fields: object) => ({
  result: 'Succeed',
  gMacAddr: GATEWAY,
  t: 0,
  pendravel: device({ macaddr: NEW, ...fields }),
});

beforeEach(() => {
  const controller = [1, 2, 3, 4].map((outlet) => device({ macaddr: `D000000000000002_${outlet}`, tType: 6 }));
  const twin = [1, 2].map((outlet) => device({ macaddr: `D000000000000003_${outlet}`, tType: 2 }));
  const ext = [{ macaddr: 'E000000000000001', tType: 30, name: 'Shed' }] as never;
  keepTree(
    gateway([device(), ...controller, ...twin], { name: 'Home & <b>garden</b>', ext }),
    gateway([], { macaddr: CABIN, gVer: 'S040100' }),
  );
  deviceToAdd.gateway = GATEWAY;
});

it('counts devices, not outlets, towards what a gateway can hold', async () => {
  expect(deviceCount(home())).toBe(4);
  systemParameters.value = { ...systemParameters.value, pendravelCnt: 5 };
  await add(NEW, DeviceType.tapTimer2N32);
  expect(sentCommands()).toEqual(['addPendravel']);
  systemParameters.value = { ...systemParameters.value, pendravelCnt: 4 };
  await add('D0000000000000F2', DeviceType.tapTimer2N32);
  expect(sentCommands()).toHaveLength(1);
  systemParameters.value = { ...systemParameters.value, pendravelCnt: 15 };
});

it.each([
  ['D000-0000-0000-00G1-1234', () => Lan.invalidTIdMsg2],
  [labelOf(CABIN, 0), () => Lan.invalidTIdMsg3_0],
  [labelOf('D000000000000003', 2), () => expect.objectContaining({ markup: expect.stringContaining('&#60;b') })],
  [labelOf('D000000000000003', 2), () => expect.objectContaining({ markup: expect.stringContaining(words.keepPlans) })],
  [labelOf('E000000000000001', 30), () => expect.objectContaining({ markup: expect.stringContaining('AAAA-0000') })],
  [labelOf('E000000000000001', 30), () => expect.objectContaining({ markup: expect.not.stringContaining('plans') })],
])('refuses the ID %s, and tells why', (id, why) => {
  deviceToAdd.macaddr = id;
  void addEnteredDevice();
  expect(told()).toEqual(why());
  expect(sentCommands()).toEqual([]);
});

it('asks for a gateway again when the chosen one has left the account', () => {
  keepTree(gateway([]), gateway([], { macaddr: 'AAAA000000000003' }));
  Object.assign(deviceToAdd, { macaddr: labelOf(NEW, 0), gateway: CABIN });
  void addEnteredDevice();
  expect(told()).toBe(Lan.selectGateway);
});

it.each([
  [DeviceType.valveController4, 4, 2, { latchType: 2, fmt: 3 }],
  [DeviceType.valveController2N32, 2, 0, { latchType: 0, fmt: 4 }],
])('asks which valve a controller of type %s drives', async (type, zones, valve, sent) => {
  deviceToAdd.macaddr = labelOf(NEW, type);
  void addEnteredDevice();
  expect(popUps[0]).toMatchObject({ page: 'choose-valve', props: { zones } });
  await settled();
  if (popUps.length) await answer(valve);
  expect(lastPayload('addPendravel')).toMatchObject({ gMacaddr: GATEWAY, ...sent });
});

it('files a device with an outlet for each record, once, and shows it', async () => {
  showDeviceList();
  openPanel('addDevice');
  await add(NEW, DeviceType.valveController4N32, 0);
  const reply = added({ tType: DeviceType.valveController4N32 });
  hear('addPendravel-res', reply);
  expect(
    home()
      .pendravel!.slice(-4)
      .map(({ macaddr, name }) => [macaddr, name]),
  ).toEqual([1, 2, 3, 4].map((outlet) => [`${NEW}_${outlet}`, `Morvane_${outlet}`]));
  expect([deviceToAdd.macaddr, shownByKind.value.pn?.name]).toEqual(['', 'Morvane_4']);
  await answer();
  expect(shownPanel.value).toBe('deviceList');

  hear('addPendravel-res', reply);
  expect(home().pendravel).toHaveLength(11);
});

it('files what another phone has added without a word, and waits on for its own answer', async () => {
  await add(NEW, DeviceType.tapTimer2N32);
  const looking = shownByKind.value.pn;
  hear('addPendravel-res', added({ macaddr: 'D0000000000000F9', tType: 29 }));
  expect([popUps.length, home().pendravel!.at(-1)!.macaddr]).toEqual([0, 'D0000000000000F9']);
  expect(shownByKind.value.pn).toBe(looking);
  hear('addPendravel-res', added({ tType: 29 }));
  expect(popUps).toHaveLength(1);
});

it('warns of what the gateway is too old for, going by the valve of this very device', async () => {
  shown.gateway = deviceToAdd.gateway = CABIN;
  const type = DeviceType.valveController4;
  for (const [valve, warnings] of [
    [2, ['gvoodV', 'gverErr2b']],
    [0, ['gvoodV']],
  ] as const) {
    await add(NEW, type, valve);
    hear('addPendravel-res', { ...added({ tType: type }), gMacAddr: CABIN });
    const { markup } = told() as { markup: string };
    for (const key of ['gvoodV', 'gverErr2b'] as const) {
      expect(markup.includes(Lan[key])).toBe((warnings as readonly string[]).includes(key));
    }
    gatewayOf(CABIN)!.pendravel = [];
  }
});

it.each<[reply: object, why: () => string]>([
  [{ result: 'Existing' }, () => Lan.add_pn_abort],
  [{ result: 'gNotMatch', errMsg: 'x' }, () => `${Lan.add_pn_err_1}gNotMatch`],
  [{ result: 'tUsedError' }, () => Lan.add_pn_err_2],
  [{ result: 'gatewayID' }, () => Lan.add_pn_err_4],
  [{ result: 'otherError', message: 'No <i>more</i>' }, () => 'No <i>more</i>'],
  [{ result: 'otherError2', deviceType: 'EXT' }, () => Lan.gvoodExt],
  [{ result: 'otherError2' }, () => Lan.gvoodDev],
  [{ result: 'odd' }, () => `${Lan.add_pn_err_5}odd`],
])('keeps the ID when the server answers %o, and tells why', async (reply, why) => {
  await add(NEW, DeviceType.tapTimer2N32);
  hear('addPendravel-res', reply);
  expect(told()).toBe(why());
  expect(deviceToAdd.macaddr).toBe(labelOf(NEW, DeviceType.tapTimer2N32));
});
