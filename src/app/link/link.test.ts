import { expect, it, vi } from 'vitest';
import { gateway, listOf } from '@fixtures/garden';
import { sentCommands } from '@fixtures/socket';
import type { LinkListener } from '@/services/socket';
import { isCorrection, startLink, treeIsFresh, treeIsMissing } from './link';

let connect = () => {};

vi.mock('@/services/socket', async () => ({
  ...(await import('@fixtures/socket')),
  openLink: (_: string[], { connected, event }: LinkListener) => {
    connect = () => {
      connected();
      event('getAllDevices-res', listOf(gateway([])) as never);
    };
  },
}));

it.each([
  ['in time needs no other list', treeIsFresh, 5, []],
  ['that comes late asks for a new one, which has nothing to tell again', treeIsFresh, 6, ['correction']],
  ['asks where HTTPS has brought none', treeIsMissing, 0, ['news']],
])('the first connection %s; every later one asks', (_, begin, seconds, first) => {
  const lists: string[] = [];
  startLink({
    'getAllDevices-res': (_: unknown, sent: never) => void lists.push(isCorrection(sent) ? 'correction' : 'news'),
  } as never);
  begin();
  vi.advanceTimersByTime(seconds * 1000);
  connect();
  expect(sentCommands()).toHaveLength(first.length);
  expect(lists.slice(0, first.length)).toEqual(first);
  connect();
  expect(lists.at(-1)).toBe('news');
  expect(sentCommands()).toHaveLength(first.length + 1);
});
