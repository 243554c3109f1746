import { computed } from 'vue';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { ownerNotFollowed, phoneOffline, refused } from '@/app/link/guards';
import { errorCode } from '@/app/link/refusals';
import { mainState } from '@/app/screen/main-state';
import { openPanel, shownPanel } from '@/app/screen/panels';
import { errorPopUp } from '@/app/screen/pop-ups';
import { linkStatus } from '@/devices/live/link-status';
import { change } from '@/protocol/change';
import { outletCount } from '@/protocol/device-types';
import type { ServerEvents } from '@/protocol/events';
import type { LinkState } from '@/protocol/gateway-messages';
import { isSameDevice } from '@/protocol/ids';
import type { DeviceStatus, GatewayRecord, NetworkTopology } from '@/protocol/records';
import type { ServerReports } from '@/protocol/reports';
import { gatewayOf } from '@/services/account';
import { Lan } from '@/services/texts';

/** A gateway, or a device with all its outlets, in the radio network. */
export interface TopologyNode {
  id: string;
  kind: 'gateway' | 'pendravel' | 'ext' | 'dWexlet';
  label: string;
  isConnected: boolean;
  /** Outlets of a watering device. */
  zones: number;
}

/** A radio link, by the places of its nodes; the child is farther from the gateway. */
export interface TopologyLink {
  child: number;
  parent: number;
  isConnected: boolean;
}

/** The network of a gateway, the gateway first. */
export interface Topology {
  nodes: TopologyNode[];
  links: TopologyLink[];
}

/** What is wrong with a topology, as the key of the text that says so. */
type TopologyFault = 'topoErr2' | 'topoErr3' | 'topoErr4' | 'topoErr5' | 'topoErr6';

/** `topo` is the last text of that gateway that could be drawn. */
const view = mainState(() => ({ gateway: '', topo: '' }));

/** The gateway whose network is on screen. */
export const topologyGateway = computed(() => gatewayOf(view.gateway));

/** The graph on screen. The last one stays if the gateway sends a faulty one, or if one of its devices is removed. */
export const shownTopology = computed<Topology | undefined>((last) => {
  const gateway = topologyGateway.value;
  if (!gateway) return undefined;
  const readings = [gateway.topo, view.topo].map((topo) => readTopology(gateway, topo));
  return readings.find((read) => typeof read !== 'string') ?? last;
});

/** Shows how the devices of a gateway reach it. */
export function openTopology(gateway: GatewayRecord): void {
  if (takeIntoView(gateway)) openPanel('topology');
}

/** Keeps a gateway's topology for the screen. If it can't be drawn, the user is told why, and the answer is false. */
function takeIntoView(gateway: GatewayRecord): boolean {
  const read = readTopology(gateway, gateway.topo);
  if (typeof read === 'string') errorPopUp(Lan.errorTitle, Lan[read]);
  else change(view, { gateway: gateway.macaddr, topo: gateway.topo });
  return typeof read !== 'string';
}

function keepTopology(gateway: GatewayRecord, topo: string): void {
  if (topo === gateway.topo) return;
  gateway.topo = topo;
  if (shownPanel.value === 'topology' && gateway.macaddr === view.gateway) takeIntoView(gateway);
}

export function fetchTopology(): void {
  if (refused(phoneOffline, ownerNotFollowed)) return;
  sendSocketCmd('fetchTopo', { gId: view.gateway }, { about: view.gateway });
}

export function onFetchTopoRes(reply: ServerEvents['fetchTopo-res'], sent?: Sent<'fetchTopo'>): void {
  if (reply.result !== 'Succeed') return void (sent && errorPopUp(Lan.errorTitle, errorCode(reply)));
  const gateway = gatewayOf(reply.gId);
  if (!gateway) return;
  const { topo, gSta: status, dev } = reply;
  gateway.status = status;
  keepTopology(gateway, topo);
  for (const kind of ['pendravel', 'ext', 'dWexlet'] as const) {
    for (const record of gateway[kind] ?? []) {
      const state = dev?.[kind]?.find(({ tId }) => isSameDevice(record, tId));
      if (state) change(record, { signal: state.signal, status: statusOf(state) });
    }
  }
}

/** A device has found another way to its gateway. */
export function onZNetTopo({ gId, topo }: ServerReports['zNetTopo']): void {
  const gateway = gatewayOf(gId);
  if (gateway) keepTopology(gateway, JSON.stringify(topo));
}

/**
 * Reads a topology from its text, and the present state of its nodes from the gateway's records. Returns what is wrong
 * if the text can't be used.
 */
function readTopology(gateway: GatewayRecord, topo: string | undefined): Topology | TopologyFault {
  if (!topo) return 'topoErr6';
  const told = parse(topo);
  if (!told) return 'topoErr5';
  const { nodes, links } = told;
  if (!Array.isArray(nodes) || !nodes.length) return 'topoErr4';
  if (nodes[0] !== shortId(gateway)) return 'topoErr3';
  const found = nodes.slice(1).flatMap((id) => nodeOf(gateway, id) ?? []);
  if (found.length < nodes.length - 1) return 'topoErr2';
  const all = [gatewayNode(gateway), ...found];
  if (!Array.isArray(links) || !links.every((link) => isLink(link, all.length))) return 'topoErr5';
  return { nodes: all, links: links.map((link) => linkOf(all, link)) };
}

/**
 * A link is up if both of its nodes are connected. The gateway (node 0) always counts: it may lack only its time, and
 * still hear its devices.
 */
function linkOf(nodes: TopologyNode[], [child, parent]: [number, number]): TopologyLink {
  const isConnected = nodes[child].isConnected && (parent === 0 || nodes[parent].isConnected);
  return { child, parent, isConnected };
}

function parse(text: string): Partial<NetworkTopology> | undefined {
  try {
    return JSON.parse(text) as NetworkTopology;
  } catch {
    return undefined;
  }
}

/** A topology names each node by the beginning of its ID. */
const shortId = ({ macaddr }: { macaddr: string }): string => macaddr.slice(0, 8);

const isLink = (link: unknown, count: number): boolean =>
  Array.isArray(link) &&
  link.length === 2 &&
  link.every((place) => Number.isInteger(place) && place >= 0 && place < count);

const gatewayNode = (gateway: GatewayRecord): TopologyNode => ({
  id: shortId(gateway),
  kind: 'gateway',
  label: gateway.name,
  isConnected: gateway.status === 'Connected',
  zones: 0,
});

/** A device with several outlets has the name of the first one. */
function nodeOf(gateway: GatewayRecord, id: string): TopologyNode | undefined {
  for (const kind of ['pendravel', 'ext', 'dWexlet'] as const) {
    const record = gateway[kind]?.find((device) => shortId(device) === id);
    if (!record) continue;
    return {
      id,
      kind,
      label: `${record.name} (-${record.signal && record.signal > 0 ? record.signal : '-'} dBm)`,
      isConnected: linkStatus(record, gateway) === 'Connected',
      zones: kind === 'pendravel' ? (outletCount[record.tType ?? 0] ?? 1) : 0,
    };
  }
  return undefined;
}

const statuses: Record<string, DeviceStatus> = { c: 'Connected', d: 'Not connected' };

const statusOf = ({ sta }: LinkState): DeviceStatus => statuses[sta] ?? 'Not available';
