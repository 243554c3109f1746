import { beforeEach, expect, it, vi } from 'vitest';
import { exitApp } from '@/phone/app';
import { handleBackButton } from './back-key';
import { goBack, leaving, openPanel, showDeviceList, shownPanel, swipeBack } from './panels';

vi.mock('@/phone/app', () => ({ exitApp: vi.fn() }));

beforeEach(() => {
  showDeviceList();
  vi.mocked(exitApp).mockClear();
});

it('leads back the way that the user came', () => {
  openPanel('option');
  openPanel('gateway');
  openPanel('channel');
  const way = [1, 2, 3].map(() => (goBack(), shownPanel.value));
  expect(way).toEqual(['gateway', 'option', 'deviceList']);
  expect(goBack()).toBe(false);
});

it('stays on a panel that does not want to be left', () => {
  const drop = vi.fn(() => false);
  leaving.sevenDayEditor = drop;
  openPanel('sevenDayEditor');
  goBack();
  expect(shownPanel.value).toBe('sevenDayEditor');
  drop.mockReturnValue(true);
  swipeBack('right');
  expect(shownPanel.value).toBe('deviceList');
  delete leaving.sevenDayEditor;
});

it.each([
  ['option', 'left', 'deviceList'],
  ['option', 'right', 'deviceList'],
  ['gateway', 'left', 'gateway'],
  ['gateway', 'right', 'deviceList'],
  ['notification', 'right', 'notification'],
] as const)('after a swipe on the panel %s to the %s shows %s', (panel, side, next) => {
  openPanel(panel);
  swipeBack(side);
  expect(shownPanel.value).toBe(next);
});

it('ends the app after two quick presses on the device list, whatever was opened in between', () => {
  handleBackButton();
  vi.advanceTimersByTime(2000);
  handleBackButton();
  expect(exitApp).not.toHaveBeenCalled();

  openPanel('option');
  handleBackButton();
  expect(shownPanel.value).toBe('deviceList');
  vi.advanceTimersByTime(1999);
  handleBackButton();
  expect(exitApp).toHaveBeenCalledOnce();
});
