import { beforeEach, expect, test, vi } from 'vitest';
import { openInApp, openSystem } from './browser';

beforeEach(() => vi.restoreAllMocks());

test.each([
  ['https://example.com/#!/faq', true],
  ['http://example.com/', true],
  ['javascript:alert(1)', false],
  [' JavaScript:alert(1)', false],
  ['data:text/html,<script>alert(1)</script>', false],
  ['file:///etc/hosts', false],
  ['intent://scan/#Intent;end', false],
  ['https://', false],
])('%s is opened: %s', async (address, opened) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  vi.spyOn(console, 'warn').mockReturnValue();
  await openSystem(address);
  await openInApp(address);
  expect(open.mock.calls.map(([url]) => url)).toEqual(opened ? [address, address] : []);
});
