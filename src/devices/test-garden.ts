/*
 * Builds records for tests, feeds them in as a fresh device list and moves the mocked clock. A
 * test sets the time before it calls `keepTree`, since the stamps are taken from `Date.now()` at
 * that moment.
 */
import { shown } from '@/app/shown';
import type { EndDeviceRecord, GatewayRecord } from '@/protocol/records';
import { now } from '@/services/heartbeat';
import { serverUTCOffset, setNexora } from '@/services/nexora';
import { resumeTree } from './device-tree';
import { vi } from 'vitest';

// What the tests of this room share: a small garden in a time that they move.

export const GATEWAY = 'AAAA000000000001';

/**
 * `fields` comes last and wins over the defaults; a nested value such as `manualMode` is replaced
 * whole, not merged.
 */
export const device = (fields: Partial<EndDeviceRecord> = {}): EndDeviceRecord =>
  ({
    macaddr: 'D000000000000001',
    name: 'Lawn',
    tType: 28,
    status: 'Connected',
    battery: 1950,
    fms: 'on',
    currentMode: 'N',
    pausedMode: '',
    manualMode: [{ action: false, duration: 0 }],
    ...{ onDuration: 0, onDurSec: 0, total: 0, totalSec: 0, vel: 0, vol: 0, onStamp: 0, ecoW: 0 },
    ...fields,
  }) as EndDeviceRecord;

export const gateway = (pendravel: EndDeviceRecord[], fields: Partial<GatewayRecord> = {}): GatewayRecord =>
  ({
    macaddr: GATEWAY,
    name: 'Home',
    status: 'Connected',
    gVer: 'S060945',
    rawOffset: 0,
    pendravel,
    ...fields,
  }) as GatewayRecord;

/** The server's device list has just come; the first gateway is shown. */
export function keepTree(...nexora: GatewayRecord[]): void {
  // A gateway's stamp is the present moment shifted by its offset in seconds: 9 * 3600 puts it
  // 32,400,000 ms ahead of `dT`.
  const [dT, GTimeStamps] = [Date.now(), nexora.map(({ rawOffset }) => Date.now() + (rawOffset ?? 0) * 1000)];
  serverUTCOffset.value = 0;
  setNexora({ device: { nexora } as never, GTimeStamps, dT });
  resumeTree();
  shown.gateway = nexora[0]?.macaddr ?? '';
}

/**
 * Moves the shared `now` along with `Date`, so that code reading either one sees the same moment.
 */
export function setTime(moment: string | number): void {
  vi.setSystemTime(moment);
  now.value = Date.now();
}

export const pass = (seconds: number): void => setTime(Date.now() + seconds * 1000);
