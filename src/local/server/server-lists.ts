import { keepAlarms } from '@/alarms/alerts/raised-alarms';
import type { Switchboard } from '@/app/link/switchboard';
import { localGateway } from '@/local/link/gateway';
import { doubtPlans, restoreDirectPlans } from '@/local/plans/direct-plans';
import { doubtAfterList } from '@/local/plans/follow-server';
import { showAsTyped } from '@/local/plans/typed-plans';
import { change } from '@/protocol/change';
import { bareId } from '@/protocol/ids';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { gatewayOf } from '@/services/account';

/** Puts what the gateways have told into the server's lists before these are handled, or it would be lost. */
export const withAmendedLists = (switchboard: Switchboard): Switchboard => ({
  ...switchboard,

  'getAllDevices-res'(reply, sent) {
    if (reply.device) amendList(reply.device.nexora);
    switchboard['getAllDevices-res'](reply, sent);
    doubtAfterList(sent);
  },

  updateNexoraStatus(push, sent) {
    const gateway = gatewayOf(push.gMacaddr);
    const bringsDevices = push.status === 'Connected' && Array.isArray(push.pendravel);
    if (gateway && bringsDevices) amendDevices(gateway, push.pendravel.filter(Boolean));
    switchboard.updateNexoraStatus(push, sent);
    if (gateway && bringsDevices) shareReadings(gateway.pendravel ?? []);
    doubtPlans();
  },
});

/** All outlets of a device have one battery and one radio: what the server tells of them for the first outlet counts. */
function shareReadings(devices: EndDeviceRecord[]): void {
  for (const device of devices) {
    const first = devices.find(({ macaddr }) => macaddr === `${bareId(device.macaddr)}_1`);
    if (first) change(device, { battery: first.battery, status: first.status, signal: first.signal, tVer: first.tVer });
  }
}

function amendList(gateways: GatewayRecord[]): void {
  const reached = localGateway.value;
  const listed = gateways.find(({ macaddr }) => macaddr === reached?.macaddr);
  const isOutOfReach = listed?.status === 'Not connected';
  for (const gateway of gateways) {
    if (gateway === listed && isOutOfReach) keepReachedDevices(gateway, reached!.pendravel);
    else amendDevices(gateway, gateway.pendravel ?? []);
  }
  if (reached && !listed) gateways.push({ ...reached, _id: '', status: 'Not connected' });
}

/**
 * The gateway itself knows better than the server now what its devices do. Their alarms and places only the server tells.
 */
function keepReachedDevices(gateway: GatewayRecord, devices: EndDeviceRecord[] = []): void {
  for (const device of devices) {
    const stored = gateway.pendravel?.find(({ macaddr }) => macaddr === device.macaddr);
    if (!stored) continue;
    change(device, { ...stored, ...device, location: stored.location });
    keepAlarms(device, stored);
  }
  gateway.pendravel = devices;
}

function amendDevices(gateway: GatewayRecord, devices: EndDeviceRecord[]): void {
  showAsTyped(gateway, devices);
  restoreDirectPlans(gateway, devices);
}
