import { closeApp } from '@fixtures/start-anew';
import { loadTree } from '@/app/link/link';
import { overlayText } from '@/app/screen/overlay';
import { showDeviceList } from '@/app/screen/panels';
import { resumeTree } from '@/devices/list/device-tree';
import { goToGateway } from '@/devices/list/shown-gateway';
import { reopenChanges } from '@/plans/stored/open-changes';
import { forgetDeviceList } from '@/services/account';
import { deviceList } from '../../cloud/device-list.ts';
import { pass } from './chain.ts';
import { newPhone } from './garden.ts';
import { connectLink, linked, network, renewNetwork } from './network.ts';
import { otherPhoneActs } from './other-phone.ts';
import { pick, say } from './record.ts';

/** How many seconds the device list takes over HTTPS once the server has sent it. */
let listTakes = 0;

/** What the app has sent may reach the cloud all the same. */
export async function restartApp(): Promise<void> {
  const [pause, linkTakes] = [pick([2, 60]), pick([0, 3, 25])];
  listTakes = pick([0.1, 0.1, 4, 12, 40]);
  say(`the app is closed, and started again after ${pause} s; the device list takes ${listTakes} s`);
  if (overlayText.value !== undefined) network.cutShortAt = Date.now();
  renewNetwork();
  closeApp();
  forgetDeviceList();
  network.comesUpAt = Date.now() + (pause + linkTakes) * 1000;
  await pass(pause);
  reopenChanges();
  connectLink();
  const loading = loadTree();
  // A link that comes up within five seconds asks for no newer list, so nothing may change before it is up.
  const isMissed = () => linkTakes < 5 && !linked.value;
  await pass(listTakes / 2);
  if (!isMissed()) await otherPhoneActs();
  await loading;
  resumeTree();
  goToGateway();
  showDeviceList();
  while (isMissed()) await pass(1);
}

globalThis.fetch = async () => {
  const text = JSON.stringify(deviceList(newPhone().phone));
  await pass(listTakes);
  return new Response(text);
};
