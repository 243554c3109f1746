import { shown } from '@/app/garden/shown';
import { fetchTree } from '@/app/link/link';
import { warnOfWrongDates } from '@/devices/list/interval-dates';
import { followOrCloseOpenPages } from '@/devices/list/lost-device';
import { change } from '@/protocol/change';
import { addMissingFields } from '@/protocol/missing-fields';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import type { GatewayStatusPush } from '@/protocol/reports';
import { gatewayOf } from '@/services/account';
import { endEcoPause } from './eco-pause';
import { endRun, resumeRuns } from './live-run';
import { resumePauses } from './turned-off';

/** A gateway has come online, with its devices as the server knows them, or has gone offline. */
export function onUpdateNexoraStatus(push: GatewayStatusPush): void {
  const gateway = gatewayOf(push.gMacaddr);
  if (!gateway) return;
  keepGatewayFields(gateway, push);
  if (push.status === 'Not connected') loseDevices(gateway);
  if (push.status === 'Connected') takeDevices(gateway, push.pendravel);
  warnOfWrongDates(shown.gateway);
}

const fields = { status: 'string', gVer: 'string', IP: 'string', gAcE: 'boolean', adm: 'string', admPw: 'string' };

/**
 * Fields that the push lacks, or brings in a wrong form, stay as they are stored; so do an empty version and address.
 */
function keepGatewayFields(gateway: GatewayRecord, push: GatewayStatusPush): void {
  const { gVer, IP } = push;
  const values = Object.entries({ ...push, gVer: gVer || undefined, IP: IP || undefined });
  const told = values.filter(([name, value]) => fields[name as keyof typeof fields] === typeof value);
  change(gateway, Object.fromEntries(told));
}

/** Without its gateway a device can't report. It counts as connected again after a new list, or its own report. */
function loseDevices(gateway: GatewayRecord): void {
  for (const device of gateway.pendravel ?? []) {
    endRun(device);
    endEcoPause(device);
    device.status = 'Not available';
  }
  for (const extender of gateway.ext ?? []) extender.status = 'Not available';
}

function takeDevices(gateway: GatewayRecord, devices: EndDeviceRecord[] | undefined): void {
  if (!Array.isArray(devices) || !devices.every((device) => device?.macaddr)) return fetchTree();
  devices.forEach(addMissingFields);
  gateway.pendravel = devices;
  resumeRuns(gateway.pendravel);
  resumePauses(gateway);
  followOrCloseOpenPages();
}
