import { beforeEach, describe, expect, it } from 'vitest';
import { device, gateway, GATEWAY, keepTree } from '@fixtures/garden';
import { answer, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { lastPayload, sentCommands } from '@fixtures/socket';
import { shown } from '@/app/garden/shown';
import { openPanel, showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { editTimeZone } from '@/devices/gateway/gateway-time';
import {
  chosenTimeZone,
  sendTimeZone,
  timeInChosenZone,
  timeZones,
  type TimeZoneQuestion,
} from '@/devices/gateway/time-zone';
import { fillIn } from '@/i18n/fill-in';
import type { Coordinates } from '@/protocol/records';
import { account, gatewayOf, gateways, owner } from '@/services/account';
import { clockText } from '@/services/gateway-clock';
import { session } from '@/services/session';
import { Lan, words } from '@/services/texts';
import { addGateway, refusesGateway } from './add-gateway';
import { removeGateway } from './remove-gateway';

const NEW = 'B000000000000001';
const ID = 'B000-0000-0000-0001-1234';
const place = { geoLoc: 'Graz, Austria', country: 'AT', coord: [15, 47] as Coordinates };

const question = () => popUps.find(({ page }) => page === 'time-zone')?.props.question;
const confirm = () => sendTimeZone(question() as TimeZoneQuestion);
const stamp = (rawOffset: number) => Date.now() + rawOffset * 1000;

beforeEach(() => keepTree(gateway([device()])));

describe('adding a gateway', () => {
  const reply = (rawOffset: number | null) => ({
    result: 'Succeed',
    g: { gMacaddr: NEW, _id: 'b1', name: 'Shed', status: 'Connected', gVer: 'S060945', rawOffset, dstOffset: 0 },
    serverTimeStamp: stamp(rawOffset ?? 0),
  });

  it('brings its record with place and clock, once, and leads to it when it is the first', async () => {
    keepTree();
    showDeviceList();
    openPanel('addGateway');
    addGateway(ID, place);
    expect(lastPayload('addNexora')).toEqual({
      ownerId: '',
      macaddr: 'B0000000000000011234',
      rawOffset: null,
      rUnit: 'mm',
      geoLoc: 'Graz, Austria',
      country: 'AT',
      coord: [15, 47],
    });
    hear('addNexora-res', reply(0));
    expect(gateways.value).toMatchObject([{ macaddr: NEW, name: 'Shed', geoLoc: 'Graz, Austria', pendravel: [] }]);
    expect([shown.gateway, clockText(gatewayOf(NEW))]).toEqual([NEW, expect.stringMatching(/\d\d:\d\d$/)]);
    await answer();
    expect(shownPanel.value).toBe('deviceList');
  });

  it('asks for the time zone that the server can not find, and sends the gateway again with it', () => {
    addGateway(ID, place);
    hear('inputLocalTime', { gMacAddr: NEW, geoLoc: place.geoLoc, coord: place.coord });
    confirm();
    expect([told(), sentCommands()]).toEqual([Lan.selectUtc, ['addNexora']]);
    chosenTimeZone.offset = 0;
    expect(timeInChosenZone(NEW)).toMatch(/\d\d:\d\d$/);
    confirm();
    expect(lastPayload('addNexora')).toMatchObject({ macaddr: NEW, rawOffset: 0, dstOffset: 0 });
    hear('addNexora-res', reply(0));
    expect([question(), chosenTimeZone.offset, gateways.value.length]).toEqual([undefined, undefined, 2]);
  });

  it.each([
    ['B000-0000-0000-000G-1234', () => Lan.scanFailMsg5],
    [`AAAA-0000-0000-0001-FFFF`, () => Lan.replicatedGW],
  ])('refuses the ID %s', (id, why) => {
    expect([refusesGateway(id), told()]).toEqual([true, why()]);
  });

  it('refuses more gateways than an account can have', () => {
    keepTree(...Array.from({ length: 6 }, (_, index) => gateway([], { macaddr: `AAAA00000000000${index}` })));
    expect([refusesGateway(ID), told()]).toEqual([true, Lan.maxGW]);
  });

  it.each([
    ['gNotMatch', () => `${Lan.add_pn_err_1}gNotMatch`],
    ['pendravelID', () => Lan.add_gw_err_1],
    ['gUserExistError', () => Lan.add_gw_err_3],
    ['gFindUserError', () => `${Lan.add_pn_err_5}gFindUserError. Busy`],
    ['gFindUserError-DeleteNexoraError', () => `${Lan.add_gw_err_4}gFindUserError-DeleteNexoraError. Busy`],
    ['odd', () => `${Lan.add_pn_err_1}odd. Busy`],
  ])('tells why the server answers "%s"', (result, why) => {
    addGateway(ID, place);
    hear('addNexora-res', { result, errMsg: 'Busy' });
    expect([told(), gateways.value.length]).toEqual([why(), 1]);
  });
});

describe('the time zone of a gateway', () => {
  it('can be any of 40, down to quarters of an hour', () => {
    expect(timeZones).toHaveLength(40);
    const names = Object.fromEntries(timeZones.map(({ value, text }) => [value, text]));
    expect(names).toMatchObject({ [-34200]: 'UTC-09:30', 0: 'UTC-00:00', 20700: 'UTC+05:45', 50400: 'UTC+14:00' });
  });

  it('is asked for when nobody knows it, and its clock goes by the answer', () => {
    gateways.value[0].rawOffset = null;
    hear('inputLocalTime2', { gMacAddr: GATEWAY });
    chosenTimeZone.offset = 3600;
    confirm();
    const sent = JSON.parse(lastPayload('nexoraLocalTime')) as object;
    expect(sent).toMatchObject({ macaddr: GATEWAY, rawOffset: 3600, dstOffset: 0 });
    expect(gateways.value[0].rawOffset).toBeNull();
    const reply = { result: 'SucceedOffline', gMacaddr: GATEWAY, rawOffset: 3600, dstOffset: 0 };
    hear('nexoraLocalTime-res', { ...reply, serverTimeStamp: stamp(3600) });
    expect(gateways.value[0]).toMatchObject({ rawOffset: 3600, status: 'Not connected' });
    expect([question(), told()]).toEqual([undefined, Lan.gwOffline]);
  });

  it('is sent for a gateway that only a new list brings, and not by an invitee whose share is not accepted', () => {
    hear('inputLocalTime2', { gMacAddr: NEW });
    expect(sentCommands()).toEqual(['getAllDevices']);
    keepTree(gateway([], { macaddr: NEW }));
    chosenTimeZone.offset = 0;
    session.set('inviteeLogin', true);
    owner.value = { status: 'Pending' } as never;
    confirm();
    expect([told(), sentCommands().length]).toEqual([Lan.needToFollow, 1]);
    owner.value = { status: 'Accepted' } as never;
    confirm();
    expect(JSON.parse(lastPayload('nexoraLocalTime'))).toMatchObject({ macaddr: NEW, rawOffset: 0 });
  });

  it('can be corrected, unless the gateway is offline or has left the account', () => {
    editTimeZone(gateways.value[0]);
    chosenTimeZone.offset = 7200;
    gateways.value[0].status = 'Not connected';
    confirm();
    expect(told()).toBe(Lan.gOfflineMsg);
    gateways.value[0].status = 'Not synced';
    confirm();
    hear('editNexoraLocation-res', { result: 'odd' });
    expect(question()).toBeDefined();
    confirm();
    const g = { rawOffset: 7200, dstOffset: 0, status: 'Connected' };
    hear('editNexoraLocation-res', { result: 'Succeed', g, serverTimeStamp: undefined });
    expect([gateways.value[0], question()]).toMatchObject([g, undefined]);
    expect(clockText(gateways.value[0])).toMatch(/\d\d:\d\d$/);

    editTimeZone(gateways.value[0]);
    chosenTimeZone.offset = 0;
    keepTree();
    confirm();
    expect([told(), question(), sentCommands().length]).toEqual([words.gatewayGone, undefined, 2]);
  });
});

describe('removing a gateway', () => {
  const [ORCHARD, CABIN] = ['AAAA000000000002', 'AAAA000000000003'];

  beforeEach(() => {
    const outlets = [1, 2].map((outlet) => device({ macaddr: `D000000000000002_${outlet}` }));
    keepTree(gateway([]), gateway(outlets, { macaddr: ORCHARD }), gateway([], { macaddr: CABIN }));
  });

  it.each([
    [GATEWAY, ORCHARD, ORCHARD],
    [ORCHARD, ORCHARD, CABIN],
    [CABIN, ORCHARD, ORCHARD],
  ])('without %s, %s on screen gives %s', async (gone, before, after) => {
    shown.gateway = before;
    void removeGateway(gatewayOf(gone)!);
    await answer(true);
    const tIdArray = gone === ORCHARD ? ['D000000000000002_1', 'D000000000000002_2'] : [];
    expect(lastPayload('removeNexora')).toMatchObject({ gMacaddr: gone, tIdArray });
    // Another phone gives them a new order: the first is now the last.
    gateways.value.reverse();
    hear('removeNexora-res', { result: 'Succeed', gIndex: lastPayload('removeNexora').gIndex });
    expect([gatewayOf(gone), told()]).toEqual([undefined, Lan.rmGwOk_1]);
    expect(shown.gateway).toBe(after);
  });

  it('tells the owner who sees no gateway any more', async () => {
    account.value!.invitee = [
      { email: 'sam@example.com', status: 'Accepted', gList: GATEWAY },
      { email: 'joe@example.com', status: 'Accepted', gList: `${GATEWAY},${CABIN}` },
    ];
    void removeGateway(gatewayOf(GATEWAY)!);
    await answer(true);
    hear('removeNexora-res', { result: 'Succeed', gIndex: 0 });
    const values = { names: 'sam@example.com', page: Lan.shareTitle };
    expect(told()).toBe(`${Lan.rmGwOk_1}\n\n${fillIn(words.sharesNothing, values)}`);
  });

  it('happens without a word when another phone asked; one that tells only a place brings a new device list', () => {
    hear('removeNexora-res', { result: 'Succeed', gMacaddr: CABIN, gIndex: 2 });
    expect([gateways.value.length, popUps.length]).toEqual([2, 0]);
    hear('removeNexora-res', { result: 'Succeed', gIndex: 1 });
    expect([gateways.value.length, sentCommands()]).toEqual([2, ['getAllDevices']]);
  });

  it('does not happen when the server refuses', async () => {
    void removeGateway(gatewayOf(CABIN)!);
    await answer(true);
    hear('removeNexora-res', { result: 'gDeleteError', errMsg: 'Busy', gIndex: 2 });
    expect([gateways.value.length, told()]).toEqual([3, `${Lan.add_gw_err_4}gDeleteError. Busy`]);
  });
});
