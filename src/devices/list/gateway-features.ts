import { computed } from 'vue';
import { gatewayFirmware, newestFirmware } from '@/app/garden/capabilities';
import { shownDevices, shownGateway } from '@/app/garden/shown';
import { linkStatus } from '@/devices/live/link-status';
import { flowMeter, secondsCapable, valveController } from '@/protocol/device-types';
import { gVerExt, gVerLowTempSkip3, gVerPAUSE, gVerTempCtrl } from '@/protocol/limits';
import type { EndDeviceRecord } from '@/protocol/records';
import { gateways } from '@/services/account';

/** What the firmware of the shown gateway offers. */
export const gatewayFeatures = computed(() => {
  const { gVer, hideVer, nau } = shownGateway.value ?? {};
  const version = gatewayFirmware(gVer);
  return {
    /** A gateway that updates itself never counts as out of date. */
    needsFirmwareUpdate: version < newestFirmware(gVer) && !hideVer && !!nau,
    hasTemperatureRules: version >= gVerTempCtrl,
    hasRulesForPlans: version >= gVerLowTempSkip3,
    canPause: version >= gVerPAUSE,
    hasTopology: version >= gVerExt,
  };
});

/** Whether any device is connected, so that a pause of all plans can reach it. */
export const isAnyConnected = computed(() =>
  shownDevices.value.some((device) => linkStatus(device, shownGateway.value) === 'Connected'),
);

const allDevices = computed<EndDeviceRecord[]>(() => gateways.value.flatMap(({ pendravel }) => pendravel ?? []));

export const deviceTotal = computed(() => allDevices.value.length);

/** Whether the account has a device that notices an unusual use of its button. */
export const noticesOddButtonUse = computed(() => allDevices.value.some(({ tType }) => secondsCapable.has(tType ?? 0)));

/** Whether a device of the account measures volumes. */
export const measuresVolumes = computed(() =>
  allDevices.value.some(({ tType = 0, fms }) => flowMeter.has(tType) || (valveController.has(tType) && fms === 'on')),
);
