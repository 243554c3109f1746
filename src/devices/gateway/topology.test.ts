/*
 * Checks how the network that a gateway describes becomes the graph on screen, and how that graph
 * follows later reports. The text in the gateway's `topo` gives the shape, while names, signals
 * and states come from the device records, so a test can change either one alone. Most tests open
 * the topology first, then feed in server messages and read `shownTopology` again.
 */
import { beforeEach, expect, it } from 'vitest';
import { device, GATEWAY, gateway, home, keepTree } from '@fixtures/garden';
import { told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { showDeviceList, shownPanel } from '@/app/screen/panels';
import type { ExtenderRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import { openTopology, shownTopology, type Topology } from './topology';
import { placeNodes } from './topology-layout';

/**
 * Nodes are named by the first eight characters of their IDs, the gateway first. The links below
 * refer to places in this list.
 */
const ids = [GATEWAY.slice(0, 8), 'EEEEEEEE', 'D1D1D1D1', 'D2D2D2D2'];
/**
 * Each pair is child, then parent: the extender and the last device hang on the gateway, the
 * device with two outlets on the extender.
 */
const links = [
  [1, 0],
  [2, 1],
  [3, 0],
];
/**
 * Passing `{}` for the second argument leaves out the links altogether.
 */
const topo = (nodes: unknown = ids, others: object = { links }) => JSON.stringify({ nodes, ...others });
const nodes = () => shownTopology.value!.nodes;
const working = () => shownTopology.value!.links.map(({ isConnected }) => isConnected);

beforeEach(() => {
  // Both outlets share their first eight characters, so they make up one node, named after the
  // first.
  const outlets = ['Apples', 'Pears'].map((name, index) =>
    device({ macaddr: `D1D1D1D100000000_${index + 1}`, name, tType: 27, signal: 62 }),
  );
  const hedge = device({ macaddr: 'D2D2D2D200000000', name: 'Hedge', signal: 0, status: 'Not connected' });
  const extender = { macaddr: 'EEEEEEEE00000000', name: 'Extender', status: 'Connected', signal: 50 } as ExtenderRecord;
  keepTree(gateway([...outlets, hedge], { ext: [extender], topo: topo() }));
  showDeviceList();
});

it('has one node for each device, linked as the gateway has told', () => {
  openTopology(home());
  // A signal of 0 counts as unknown and is shown as two dashes. Zones are counted for watering
  // devices alone, hence 0 for the extender.
  expect(nodes().map(({ label, zones, isConnected }) => [label, zones, isConnected])).toEqual([
    ['Home', 0, true],
    ['Extender (-50 dBm)', 0, true],
    ['Apples (-62 dBm)', 2, true],
    ['Hedge (-- dBm)', 1, false],
  ]);
  // Written as row/depth. The extender's device comes directly below it, before the gateway's next
  // child, so Hedge is in row 3 but back at depth 1.
  expect(placeNodes(shownTopology.value!).map(({ row, depth }) => `${row}/${depth}`)).toEqual([
    '0/0',
    '1/1',
    '2/2',
    '3/1',
  ]);
});

// The checks run in a fixed order: text, JSON, nodes, the gateway's own ID, known devices, links.
// The text `null` is valid JSON but holds nothing to read. In the last row, place 5 lies beyond
// the four nodes.
it.each([
  [undefined, 'topoErr6'],
  ['{', 'topoErr5'],
  ['null', 'topoErr5'],
  ['{}', 'topoErr4'],
  [topo([]), 'topoErr4'],
  [topo(['FFFFFFFF']), 'topoErr3'],
  [topo([...ids, 'D3D3D3D3']), 'topoErr2'],
  [topo([ids[0], '']), 'topoErr2'],
  [topo(ids, {}), 'topoErr5'],
  [topo(ids, { links: [[5, 0]] }), 'topoErr5'],
] as const)('is not shown when it makes no sense: %s', (text, fault) => {
  home().topo = text;
  openTopology(home());
  expect([told(), shownPanel.value]).toEqual([Lan[fault], 'deviceList']);
});

it('places every node once, whatever the links say', () => {
  // Nodes 1 and 2 are each other's parent and can't be reached from the gateway. They are placed
  // after the rest, and a node that already has its place ends the recursion.
  const circle = {
    nodes: ids.map((id) => ({ id })),
    links: [2, 1, 0].map((parent, index) => ({ child: index + 1, parent })),
  } as Topology;
  expect(
    placeNodes(circle)
      .map(({ row }) => row)
      .sort(),
  ).toEqual([0, 1, 2, 3]);
});

it('follows reports and refreshes, all outlets of a device alike', () => {
  openTopology(home());
  hear('signalRSSI', { gId: GATEWAY, tId: 'D2D2D2D200000000', t: 28, signal: 71 });
  expect(nodes()[3]).toMatchObject({ label: 'Hedge (-71 dBm)', isConnected: true });
  // One outlet is reported, yet both must take its signal and state, as they are the same device
  // by ID. Hedge is not mentioned and keeps what it had.
  const dev = { pendravel: [{ tId: 'D1D1D1D100000000_1', signal: 80, sta: 'd' }], ext: [], dWexlet: [] };
  hear('fetchTopo-res', { result: 'Succeed', gId: GATEWAY, topo: topo(), gSta: 'Connected', dev });
  expect(home().pendravel!.map(({ signal, status }) => `${signal} ${status}`)).toEqual([
    ...['80 Not connected', '80 Not connected', '71 Connected'],
  ]);
  // The panel is open on this gateway, so the pushed network replaces the graph at once.
  hear('zNetTopo', { gId: GATEWAY, topo: { nodes: ids.slice(0, 2), links: [[1, 0]] } });
  expect(nodes()).toHaveLength(2);
  // With the gateway gone, the extender counts as lost too, though its own record still says
  // connected.
  hear('updateNexoraStatus', { gMacaddr: GATEWAY, status: 'Not connected' });
  expect(nodes().map(({ isConnected }) => isConnected)).toEqual([false, false]);
});

it('breaks the link of a lost device, and all links of a lost extender', () => {
  // Without its time the gateway is not quite connected, but as a parent it still counts, so the
  // links of its devices stay up.
  home().status = 'Not synced';
  openTopology(home());
  expect(working()).toEqual([true, true, false]);
  // The first link loses its child and the second its parent; the third was down before, as Hedge
  // is not connected.
  hear('pendravelOffline', { gId: GATEWAY, tId: 'EEEEEEEE00000000', t: 30 });
  expect(working()).toEqual([false, false, false]);
});

it('keeps the last graph, live, when a push makes no sense', () => {
  openTopology(home());
  // The faulty text is stored in the gateway's record, but the view keeps the last one that could
  // be drawn.
  hear('zNetTopo', { gId: GATEWAY, topo: { nodes: [] } });
  expect(told()).toBe(Lan.topoErr4);
  hear('signalRSSI', { gId: GATEWAY, tId: 'D2D2D2D200000000', t: 28, signal: 71 });
  // The kept graph is read again with the present records, so Hedge's new signal brings its link
  // up.
  expect(working()).toEqual([true, true, true]);
});
