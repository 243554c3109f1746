import { afterEach, expect, test } from 'vitest';
import { testGarden } from '@fixtures/cloud-garden';
import { device } from '../records.ts';
import { topologyOf } from '../simulation/topology.ts';
import { endWorlds } from '../world.ts';

afterEach(endWorlds);

const who = { userList: '', userId: '' };

test('names and order need no gateway, settings of a device do', () => {
  const { at, send, heard, othersHeard } = testGarden();
  const { gateway } = at;
  gateway.pendravel!.push(device({ name: 'Hedge' }));
  gateway.status = 'Not connected';
  const address = { gMacaddr: gateway.macaddr, tMacaddr: at.device.macaddr };
  send('editPendravelLocation', { ...address, location: 'South', ...who });
  send('reOrderPn', { gMacaddr: gateway.macaddr, pnNewOrder: [1, 0], ...who });
  send('reOrderPn', { gMacaddr: gateway.macaddr, pnNewOrder: [1, 1], ...who });
  send('editPnp', { ...address, field: 'ltsp', value: 3, ...who });
  gateway.status = 'Connected';
  send('editPnp', { ...address, field: 'ltsp', value: 7, ...who });
  send('editPnp', { ...address, field: 'ltsp', value: 3, ...who });
  expect(heard('result')).toEqual([
    '0 editPendravelLocation-res Succeed',
    '0 reOrderPn-res Succeed',
    '0 reOrderPn-res invalid',
    '0 editPnp-res gOffline',
    '0 editPnp-res invalid',
    '0 editPnp-res Succeed',
    '0 reqWorkModeSync-res Succeed',
  ]);
  expect(othersHeard()).toHaveLength(3);
  expect(gateway.pendravel![1]).toMatchObject({ location: 'South', ltsp: 3 });
});

test('new firmware arrives in parts, and counts after a restart', () => {
  const { at, send, wait, heard } = testGarden();
  const { macaddr: gMacaddr, _id } = at.gateway;
  send('downloadFwFromApp', { gMacaddr, gId: _id, dataStore: 'G', gVer: 60_999, ...who });
  wait(21);
  expect(heard('cur').slice(-2)).toEqual(['20 downloadFwFromApp-res 20', '21 updateFirmwareSucceed']);
  send('rebootGW', { _id, gMacaddr });
  wait(15);
  expect(heard('status', 'gVer').slice(-1)).toEqual(['36 updateNexoraStatus Connected G060999_C050101']);
});

test('every device has its place in the network once', () => {
  const { at } = testGarden();
  at.gateway.pendravel!.push(...['_1', '_2'].map((outlet) => device({ macaddr: `ABCD0123ABCD0123${outlet}` })));
  const { nodes, links } = topologyOf(at.gateway);
  expect(nodes).toEqual([at.gateway, at.device, { macaddr: 'ABCD0123' }].map(({ macaddr }) => macaddr.slice(0, 8)));
  expect(links).toEqual([
    [1, 0],
    [2, 0],
  ]);
});
