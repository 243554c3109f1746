import { beforeEach, expect, test, vi } from 'vitest';
import { openInApp, openInBrowser, openLinksInApp } from './browser';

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
  await openInBrowser(address);
  await openInApp(address);
  expect(open.mock.calls.map(([url]) => url)).toEqual(opened ? [address, address] : []);
});

test('a link in a text is opened by the app, not by the web view', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  document.body.insertAdjacentHTML('beforeend', '<a href="https://example.com/help" target="_blank"><b>Help</b></a>');
  openLinksInApp();
  const tap = new MouseEvent('click', { bubbles: true, cancelable: true });
  document.querySelector('b')!.dispatchEvent(tap);
  expect(tap.defaultPrevented).toBe(true);
  expect(open).toHaveBeenCalledWith('https://example.com/help', '_blank', 'noopener');
});
