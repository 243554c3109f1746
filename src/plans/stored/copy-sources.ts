import { DeviceType } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { gateways } from '@/services/account';

/** A device whose plans another one can take over. */
export interface CopySource {
  device: EndDeviceRecord;
  /** The device's gateway. */
  gMacaddr: string;
}

/** All visible devices of the account that can have plans, except the one that would take them over. */
export const copySources = (target: EndDeviceRecord): CopySource[] =>
  gateways.value.flatMap(({ macaddr: gMacaddr, pendravel = [] }) =>
    pendravel
      .filter(
        ({ macaddr, tType, hide }) => macaddr !== target.macaddr && !hide && Number(tType) !== DeviceType.soilSensor,
      )
      .map((device) => ({ device, gMacaddr })),
  );
