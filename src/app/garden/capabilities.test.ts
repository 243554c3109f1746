/*
 * Pins the firmware numbers at which features open, mostly by testing the last version without a
 * feature and the first one with it. Gateways and devices are reduced to the few fields that the
 * functions read.
 */
import { describe, expect, it } from 'vitest';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import {
  canCheckFlowDespiteAlert,
  gatewayFirmware,
  hasAdvancedFlow,
  makesOwnPulses,
  newestFirmware,
  radioFirmware,
  takesTwoInchMeter,
  wateringTypeOf,
} from './capabilities';

const device = (tType: number, tVer: string, fms = 'on'): EndDeviceRecord => ({ tType, tVer, fms }) as EndDeviceRecord;

describe('firmware', () => {
  it('is read from the texts that gateways send', () => {
    // Characters 1 to 6 give the gateway's number, 060945, and the six after "_C" the radio
    // module's.
    expect([gatewayFirmware('S060945_C050101'), radioFirmware('S060945_C050101')]).toEqual([60945, 50101]);
    expect([gatewayFirmware(undefined), radioFirmware('S060945')]).toEqual([0, 60945]);
    // The expected numbers rest on the initial system parameters, as nothing here sets them. A "C"
    // gateway above 50000 is compared with another line than one below, and "X" belongs to none.
    expect(['C050425', 'C040417', 'G030000', 'X099999'].map(newestFirmware)).toEqual([50425, 40417, 40417, 0]);
  });

  // A valve controller's major version is in characters 3 and 4, so V200500 gives 5; a tap timer's
  // is in 1 and 2, so A0600 gives 6.
  it.each([
    ['two valves, major version 05', device(7, 'V200500'), 'S060640', 'v'],
    ['without its flow meter', device(7, 'V200500', 'off'), 'S060640', 'd'],
    ['major version 04', device(7, 'V200400'), 'S060640', 'd'],
    ['an older gateway', device(7, 'V200500'), 'S060639', 'd'],
    ['a tap timer that has no meter', device(29, 'A0600'), 'S060945', 'd'],
    ['a tap timer with one', device(28, 'A0600'), 'S060945', 'v'],
  ])('tells what a device waters by: %s', (_, record, gVer, expected) =>
    expect(wateringTypeOf(record, gVer)).toBe(expected),
  );

  it('opens features from their first version on', () => {
    const gateway = { gVer: 'S060943' } as GatewayRecord;
    // The version fills characters 3 to 6, so "0800" is read as 800.
    const valves = (version: string) => device(17, `V21${version}`);
    expect([makesOwnPulses('S060900', valves('0799')), makesOwnPulses('S060900', valves('0800'))]).toEqual([
      false,
      true,
    ]);
    expect([hasAdvancedFlow(gateway, valves('0999')), hasAdvancedFlow(gateway, valves('1000'))]).toEqual([false, true]);
    // Only 1000 to 1013 can't do this; older versions lack advanced flow and are not held back.
    expect(['0999', '1013', '1014'].map((version) => canCheckFlowDespiteAlert(valves(version)))).toEqual([
      true,
      false,
      true,
    ]);
    expect([takesTwoInchMeter(gateway, valves('1034')), takesTwoInchMeter(gateway, valves('1035'))]).toEqual([
      false,
      true,
    ]);
  });
});
