/*
 * The keys of matching services come out of `browseServices`, while a service of another type is
 * passed over.
 */
import { expect, it, vi } from 'vitest';
import type { Announcement } from '@/protocol/local';
import { browseServices } from './zeroconf';

/**
 * The unquoted key 7 reaches `found` as the string '7', since `Object.keys` yields strings; the
 * comparison of sets ignores the order.
 */
const services: Announcement[] = [
  { type: '_garden._tcp.', txtRecord: { txtvers: '1', 'ID:10.0.0.2:9000': '', 7: '' } },
  { type: '_printer._tcp.', txtRecord: { paper: 'A4' } },
];

vi.mock('./bridge', () => ({ browseOverBridge: (found: (service: Announcement) => void) => services.forEach(found) }));

it('tells every key of a service of the wanted type, wherever it stands in the record', async () => {
  const keys = new Set<string>();
  await browseServices('_garden._tcp.', (key) => keys.add(key));
  expect(keys).toEqual(new Set(['txtvers', 'ID:10.0.0.2:9000', '7']));
});
