import { requestTree } from '@/app/link';
import { shown } from '@/app/shown';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import type { GatewayStatusPush } from '@/protocol/reports';
import { gatewayOf } from '@/services/nexora';
import { forgetPastEcoPause } from './eco-pause';
import { nextWaterCycleCheck } from './interval-dates';
import { endRun, resumeRuns } from './live-run';
import { followOpenDevice } from './lost-device';

/** A gateway has come online, with its devices as the server knows them, or has gone offline. */
export function onUpdateNexoraStatus(push: GatewayStatusPush): void {
  const gateway = gatewayOf(push.gMacaddr);
  if (!gateway) return;
  keepGatewayFields(gateway, push);
  if (push.status === 'Not connected') loseDevices(gateway);
  if (push.status === 'Connected') takeDevices(gateway, push.pendravel);
  nextWaterCycleCheck(shown.gateway);
}

const fields = { status: 'string', gVer: 'string', IP: 'string', gAcE: 'boolean', adm: 'string', admPw: 'string' };

/** What the push lacks, or brings in a wrong form, stays as it is stored. */
function keepGatewayFields(gateway: GatewayRecord, push: GatewayStatusPush): void {
  const told = Object.entries(push).filter(([name, value]) => fields[name as keyof typeof fields] === typeof value);
  Object.assign(gateway, Object.fromEntries(told));
}

/** Nobody hears of these runs any more. An extender has to report before it counts as connected again. */
function loseDevices(gateway: GatewayRecord): void {
  for (const device of gateway.pendravel ?? []) {
    if (device.onDuration > 0 || device.onDurSec > 0) endRun(device);
  }
  for (const extender of gateway.ext ?? []) extender.status = 'Not available';
}

function takeDevices(gateway: GatewayRecord, devices: EndDeviceRecord[] | undefined): void {
  if (!Array.isArray(devices) || !devices.every((device) => device?.macaddr)) return requestTree();
  gateway.pendravel = devices;
  resumeRuns(gateway.pendravel);
  gateway.pendravel.forEach((device) => forgetPastEcoPause(device, gateway));
  followOpenDevice();
}
