import type { EndDeviceRecord } from '../../src/protocol/records.ts';

/** Plans that a gateway took on the home network and the server never heard of; its next plan replaces them. */
export const unsharedPlans = new WeakMap<EndDeviceRecord, Partial<EndDeviceRecord>>();

/** A device as its gateway knows it. */
export const onGateway = (device: EndDeviceRecord): EndDeviceRecord => ({ ...device, ...unsharedPlans.get(device) });
