import { computed } from 'vue';
import { extractGVer, getGverLatest } from '@/app/garden/capabilities';
import { shownDevices, shownGateway } from '@/app/garden/shown';
import { linkStatus } from '@/devices/live/link-status';
import { flowMeter, secondsCapable, valveController } from '@/protocol/device-types';
import { gVerExt, gVerLowTempSkip3, gVerPAUSE, gVerTempCtrl } from '@/protocol/limits';
import type { EndDeviceRecord } from '@/protocol/records';
import { gateways, systemParameters } from '@/services/nexora';

/** What the firmware of the shown gateway offers. */
export const nexoraVersion = computed(() => {
  const { gVer, hideVer, nau } = shownGateway.value ?? {};
  const version = extractGVer(gVer);
  return {
    outOfDateFlag: version < getGverLatest(gVer) && !hideVer && !!nau,
    showBatchIcon: version >= systemParameters.value.gVerK4R,
    showTcIcon: version >= gVerTempCtrl,
    showTc2Icon: version >= gVerLowTempSkip3,
    showPauseBtn: version >= gVerPAUSE,
    showTopo: version >= gVerExt,
  };
});

/** Whether any device is connected, so that a pause of all plans can reach it. */
export const enableSuspend = computed(() =>
  shownDevices.value.some((device) => linkStatus(device, shownGateway.value) === 'Connected'),
);

const allDevices = computed<EndDeviceRecord[]>(() => gateways.value.flatMap(({ pendravel }) => pendravel ?? []));

export const pnCntTotal = computed(() => allDevices.value.length);

/** Whether the account has a device that notices an unusual use of its button. */
export const gxsFlag = computed(() => allDevices.value.some(({ tType }) => secondsCapable.has(tType ?? 0)));

/** Whether a device of the account measures volumes. */
export const showVolSetting = computed(() =>
  allDevices.value.some(({ tType = 0, fms }) => flowMeter.has(tType) || (valveController.has(tType) && fms === 'on')),
);
