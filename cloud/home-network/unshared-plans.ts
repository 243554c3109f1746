import type { EndDeviceRecord } from '../../src/protocol/records.ts';

/**
 * Plans that a gateway has taken on the home network, until the server hears of them. If it never does, the device's
 * next plan replaces them.
 */
export const unsharedPlans = new WeakMap<EndDeviceRecord, Partial<EndDeviceRecord>>();

/** A device as its gateway knows it. */
export const onGateway = (device: EndDeviceRecord): EndDeviceRecord => ({ ...device, ...unsharedPlans.get(device) });
