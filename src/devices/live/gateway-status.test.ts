import { beforeEach, expect, it } from 'vitest';
import { device, GATEWAY, gateway, home, keepTree } from '@fixtures/garden';
import { sentCommands } from '@fixtures/socket';
import { selectDevice, selectedDevice } from '@/app/garden/shown';
import { openPanel, showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { onGetAllDevicesRes } from '@/devices/list/device-tree';
import type { GatewayStatusPush } from '@/protocol/reports';
import { onUpdateNexoraStatus } from './gateway-status';
import { linkStatus } from './link-status';

const push = (fields: object) => onUpdateNexoraStatus({ gMacaddr: GATEWAY, ...fields } as GatewayStatusPush);

beforeEach(() => {
  const extender = { macaddr: 'E1', status: 'Connected' } as never;
  keepTree(gateway([device()], { adm: 'admin', IP: '10.0.0.2', ext: [extender] }));
  showDeviceList();
});

it.each([
  ['timed run', { onDuration: 3, total: 10 }],
  ['run by volume in its first minute', { onDuration: 0, total: -1 }],
])('a gateway that goes offline takes its devices along, and their %s', (_, run) => {
  Object.assign(home().pendravel![0], run);
  push({ status: 'Not connected' });
  expect(linkStatus(home().pendravel![0], home())).toBe('Not available');
  expect(home().pendravel![0]).toMatchObject({ onDuration: 0, total: 0 });
  push({ status: 'Not synced' });
  expect(linkStatus(home().pendravel![0], home())).toBe('Not available');

  push({ status: 'Connected', pendravel: [device({ name: 'New' })] });
  expect(linkStatus(home().pendravel![0], home())).toBe('Connected');
  expect(home().ext![0].status).toBe('Not available');
});

it('what a push lacks, or brings in a wrong form, stays as it was', () => {
  push({ status: undefined, gVer: 7, IP: '10.0.0.9', adm: null });
  expect(home()).toMatchObject({ status: 'Connected', gVer: 'S060945', IP: '10.0.0.9', adm: 'admin' });
  push({ gVer: '', IP: '', adm: '' });
  expect(home()).toMatchObject({ gVer: 'S060945', IP: '10.0.0.9', adm: '' });
  expect(sentCommands()).toEqual([]);

  push({ status: 'Connected' });
  expect(home().pendravel).toHaveLength(1);
  expect(sentCommands()).toEqual(['getAllDevices']);
});

it('an open page goes on with its device wherever that stands now, and closes when it is gone', () => {
  selectDevice(home().pendravel![0]);
  openPanel('device');
  push({ status: 'Connected', pendravel: [device({ macaddr: 'D2' }), device({ name: 'Renamed' })] });
  expect(selectedDevice.value?.name).toBe('Renamed');
  expect(shownPanel.value).toBe('device');

  const account = { nexora: [gateway([]), gateway([device({ name: 'Moved' })], { macaddr: 'A2' })] } as never;
  onGetAllDevicesRes({ device: account, GTimeStamps: [], dT: Date.now() });
  expect(selectedDevice.value?.name).toBe('Moved');
  expect(shownPanel.value).toBe('device');

  push({ gMacaddr: 'A2', status: 'Connected', pendravel: [device({ macaddr: 'D2' })] });
  expect(shownPanel.value).toBe('deviceList');
  expect(popUps).toHaveLength(1);
});
