import { ref, shallowRef } from 'vue';
import { whileCovered } from '@/app/overlay';
import { errorPopUp, okPopUp } from '@/app/pop-ups';
import type { LanDeviceInfo, LanGatewayInfo } from '@/protocol/local';
import { Lan } from '@/services/authentication';
import { warnOfLowBatteries } from './battery';
import { initGwLocalTime } from './clock';
import { findKnown, type FoundGateway } from './found-gateways';
import { readGIdList } from './known-gateways';
import { ask, linkedGateway, openLink } from './link';
import { decodePlan } from './plan-decoding';
import type { LocalDevice, LocalGateway } from './plan-records';

/** The one gateway that is reached directly, as last read from it. */
export const localGateway = ref<LocalGateway>();

/** Where it was found. */
export const localGatewayAt = shallowRef<FoundGateway>();

export const localDevice = (macaddr: string): LocalDevice | undefined =>
  localGateway.value?.pendravel.find((device) => device.macaddr === macaddr);

/** Reads the first of the user's gateways that answers on the home network; true when it can be shown. */
export async function startLocalAccess(): Promise<boolean> {
  const gIdList = await whileCovered(readGIdList());
  if (gIdList === undefined) return localShowError(Lan.getGlistErr1);
  const found = findKnown(gIdList);
  if (!found.length) return localShowError(Lan.getGlistErr2);
  return linkedGateway() ? readGateway() : reach(found);
}

/** Goes over to another found gateway; true when it can be shown. Until then the one before stays on screen. */
export async function updateDeviceView(chosen: FoundGateway): Promise<boolean> {
  const isReached = chosen === localGatewayAt.value && chosen === linkedGateway();
  return !isReached && reach([chosen]);
}

/** Explains the direct access. */
export const cloudlessInfo = (): void => void okPopUp(Lan.infoTitle, { markup: Lan.cloudlessInfo });

/** A gateway that got a new address is still found at its old one too. */
async function reach(gateways: FoundGateway[]): Promise<boolean> {
  for (const gateway of gateways) {
    const isOpen = await whileCovered(openLink(gateway)).then(
      () => true,
      () => false,
    );
    if (isOpen) return readGateway();
  }
  return false;
}

function localShowError(text: string): false {
  errorPopUp(Lan.note, text);
  return false;
}

/** The gateway first, then its devices one after another. */
async function readGateway(): Promise<boolean> {
  const info = await ask({ head: 'getGwInfo' });
  if (!info) return false;
  // Addresses change hands on a home network.
  if (info.gId !== linkedGateway()?.id) return localShowError(Lan.getGlistErr2);

  const pendravel: LocalDevice[] = [];
  for (const id of info.end_devs ?? []) {
    const answer = await ask({ head: 'getEDInfo', tId: [id] });
    if (!answer) return false;
    if (answer.dev?.[0]) pendravel.push(endDevice(answer.dev[0]));
  }
  localGateway.value = gatewayRecord(info, pendravel);
  localGatewayAt.value = linkedGateway();
  initGwLocalTime(info.localtime);
  warnOfLowBatteries(pendravel);
  return true;
}

const gatewayRecord = (info: LanGatewayInfo, pendravel: LocalDevice[]): LocalGateway => ({
  macaddr: info.gId,
  name: info.name || 'Gateway',
  gVer: info.ver,
  status: info.server_linked ? 'Connected to server' : 'Not connected to server',
  pendravel,
});

function endDevice({ sch, ...info }: LanDeviceInfo): LocalDevice {
  const { wc, rainF, rainP, fallAF, valveBrokenAF, noWaterAF } = sch ?? {};
  return {
    macaddr: info.id,
    name: info.name || 'Pendravel',
    tType: info.t as LocalDevice['tType'],
    tVer: info.ver,
    status: info.link ? 'Connected' : 'Not connected',
    battery: info.batlvl,
    signal: info.siglvl,
    ...{ wc, rainF, rainP, fallAF, valveBrokenAF, noWaterAF },
    ...decodePlan(sch),
  };
}
