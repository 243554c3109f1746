/*
 * Checks what the device page offers for given firmware, types and settings, and how stored codes
 * turn into seconds, flow ranges and words. Records are built for each case and handed straight to
 * the functions, which return plain values to compare. Two things are shared state instead: the
 * temperature unit in `preferences`, and the tree of gateways that `copySources` searches.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { device, gateway, keepTree } from '@fixtures/garden';
import { antiFreeze, flushText } from '@/alarms/anti-freeze/anti-freeze';
import { copySources } from '@/plans/stored/copy-sources';
import { preferences } from '@/services/preferences';
import { deviceOptions, flowMeterRange, shutOffWindow, shutOffWindows } from './device-options';

describe('what a device lets the user set', () => {
  // Only the options named in a row are compared. The cut-off window is tested with `>`, so
  // G040419 still lacks it and G040420 has it. Types 5 and 9 on the same G060880 differ because
  // `canStopOffline` also depends on the type. In the later rows the gateway stays at G060945 and
  // the device's own version or type decides: generation 5 brings anti-freeze to type 9, and
  // generation 9 spares type 28 the calibration.
  it.each([
    ['G040419', {}, { hasCutOffWindow: false }],
    ['G040420', {}, { hasCutOffWindow: true, canBeMasterValve: false }],
    ['G060800', {}, { canBeMasterValve: true, canSkipPorts: false }],
    ['G060880', { tType: 9 }, { canSkipPorts: true, canIgnoreButtonRuns: true, canStopOffline: true }],
    ['G060880', { tType: 5 }, { canStopOffline: false, hasManualButton: false, hasAntiFreeze: false }],
    ['G060945', { tType: 9, tVer: 'P04' }, { hasAntiFreeze: false }],
    ['G060945', { tType: 9, tVer: 'P05' }, { hasAntiFreeze: true }],
    ['G060945', { tType: 28, tVer: 'P08' }, { needsNoCalibration: false }],
    ['G060945', { tType: 28, tVer: 'P09' }, { needsNoCalibration: true }],
    ['G060945', { tType: 18, tVer: 'V410500' }, { hasTwoPulses: false, hasValveKinds: false }],
    ['G060945', { tType: 16, tVer: 'V410600' }, { hasTwoPulses: true, hasValveKinds: true }],
  ] as const)('on %s as %o', (gVer, fields, options) => {
    expect(deviceOptions(gateway([], { gVer }), device(fields))).toMatchObject(options);
  });

  it('counts the shut-off window in steps of the sleep mode, and takes it from the gateway unless it has its own', () => {
    // Looks up a code in the gateway's own table. With 'P' a step is 5 seconds, so code 3 gives
    // 15; otherwise it is 15 seconds, so 3 gives 45 and 40 gives 600. The codes 20 and 40 exist
    // only in the 15-second table.
    const secondsOf = (tsd: 'S' | 'P' | undefined, code: number) =>
      shutOffWindows(gateway([], { tsd })).find(({ value }) => value === code)?.seconds;
    expect([secondsOf('S', 3), secondsOf('S', 40), secondsOf('P', 3), secondsOf(undefined, 3)]).toEqual([
      45, 600, 15, 45,
    ]);

    // The device's 7 counts only where `hasAdvancedFlow` holds, which P061000 reaches and P060999
    // doesn't; then the gateway's 5 takes over. With neither set, the last fallback is 3.
    const home = gateway([], { vaBrk: 5 });
    expect(shutOffWindow(home, device({ tVer: 'P061000', vaBrk: 7 }))).toBe(7);
    expect(shutOffWindow(home, device({ tVer: 'P060999', vaBrk: 7 }))).toBe(5);
    expect(shutOffWindow(gateway([]), device())).toBe(3);
  });

  // A latch type other than 0 is looked at before `fmt`: type 16 with latch type 2 gets its own
  // range although `fmt` is 5. Latch type 0 falls through to `fmt`, so 4 gives 2 - 150.
  it.each([
    [{ tType: 28 }, '2 - 50 L/min'],
    [{ tType: 28, fmt: 1 }, '0.2 - 5 L/min'],
    [{ tType: 18, fmt: 5 }, '10 - 400 L/min'],
    [{ tType: 16, fmt: 5, latchType: 2 }, '0.7 - 40 L/min'],
    [{ tType: 16, fmt: 4, latchType: 0 }, '2 - 150 L/min'],
  ] as const)('%o measures %s', (fields, range) => {
    expect(flowMeterRange(device(fields))?.range).toContain(range);
  });

  // Type 18 needs a known `fmt` and has none here; type 28 has a range only for a missing or 0
  // `fmt` and for 1, so 4 finds nothing.
  it.each([{ tType: 18 }, { tType: 28, fmt: 4 }] as const)('%o has a flow meter of unknown range', (fields) => {
    expect(flowMeterRange(device(fields))).toBeUndefined();
  });
});

describe('anti-freeze protection', () => {
  beforeEach(() => void (preferences.tUnit = 'C'));

  // In Fahrenheit the threshold is shifted as well as scaled, so 0 becomes 32, while a step is a
  // difference and is only scaled: 2 × 9 / 5 = 3.6, rounded to 4. A stored 0 must give the same as
  // a missing threshold.
  it('goes by the defaults of the server until it is set', () => {
    const [home, lawn] = [gateway([]), device()];
    expect(antiFreeze(home, lawn)).toMatchObject({ isOn: true, tf: 1, saft: 0, safd: 0.1, saff: 2, safg: 20 });
    preferences.tUnit = 'F';
    expect(antiFreeze(home, lawn)).toMatchObject({ saft: 32, saff: 4 });
    expect(antiFreeze(home, device({ saft: 0, saff: 2, tf: 7200 }))).toMatchObject({ saft: 32, saff: 4, tf: 2 });
  });

  it('is kept by the first outlet of a device, which names the one that flushes', () => {
    // The part before the underscore is the same for each outlet and marks them as one device; the
    // number after it gives the order.
    const outlet = (place: number, fields = {}) =>
      device({ macaddr: `D000000000000001_${place}`, name: `Zone ${place}`, tType: 16, ...fields });
    const others = [outlet(2), outlet(3)];
    // Outlet 1 is put last in the gateway and outlet 3 is asked about, so the settings are found
    // only if outlets are ordered by address rather than by their place in the list.
    const zoneOf = (fields: object) => antiFreeze(gateway([...others, outlet(1, fields)]), others[1]);
    expect(zoneOf({ safp: true })).toMatchObject({ isOn: false, safz: '1' });
    expect(zoneOf({ currentMode: 'Z' }).safz).toBe('2');
    expect(zoneOf({ safz: '3' }).safz).toBe('3');
  });

  it('tells the length of a flush in words, and a length that none can have as 10 seconds', () => {
    const shown = [0.03, 0.3, 1, 15, 0.07].map((safd) => antiFreeze(gateway([]), device({ safd })).safd);
    expect(shown.map(flushText)).toEqual(
      ['3 seconds', '30 seconds', '1 minute', '15 minutes', '10 seconds'], // prettier-ignore
    );
  });
});

it('plans can be copied from every other device in view', () => {
  const target = device();
  // The sensor is in view and isn't the target, yet it offers no plans either, so the first list
  // is empty. The second tree shows that sources are also taken from another gateway.
  const [hidden, sensor] = [device({ macaddr: 'D2', hide: true }), device({ macaddr: 'D3', tType: 1 })];
  keepTree(gateway([target, hidden, sensor]));
  expect(copySources(target)).toEqual([]);
  keepTree(gateway([target, hidden]), gateway([device({ macaddr: 'D4' })], { macaddr: 'A2' }));
  expect(copySources(target)).toMatchObject([{ device: { macaddr: 'D4' }, gMacaddr: 'A2' }]);
});
