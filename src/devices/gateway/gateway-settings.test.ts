import { beforeEach, expect, it, vi } from 'vitest';
import { home } from '@fixtures/garden';
import { hear } from '@fixtures/server';
import { sent } from '@fixtures/socket';
import { popUps } from '@/app/screen/pop-ups';
import type { AccountRecord, GatewayRecord } from '@/protocol/records';
import { account, gateways } from '@/services/account';
import { preferences, setPreference } from '@/services/preferences';
import { Lan } from '@/services/texts';
import {
  changeGatewaySetting,
  changeHistoryDisplay,
  changeSleepMode,
  changeWeatherExpiry,
  gatewaySetting,
  historyDisplay,
  sleepMode,
  weatherExpiry,
} from './gateway-settings';

vi.mock('@/phone/files', () => import('@fixtures/settings-files'));

const [HOME, CABIN] = ['AAAA000000000001', 'AAAA000000000002'];
const lastPopUp = () => popUps.at(-1)?.props;

beforeEach(() => {
  const nexora = [HOME, CABIN].map((macaddr) => ({ _id: `id-${macaddr}`, macaddr, status: 'Connected' }));
  account.value = { nexora: nexora as GatewayRecord[] } as AccountRecord;
});

it.each([
  { total: -1, totalSec: 0, onDuration: 0, onDurSec: 0 },
  { total: 5, totalSec: 0, onDuration: 2, onDurSec: 0 },
  { total: 0, totalSec: 30, onDuration: 0, onDurSec: 0 },
])('keeps the sleep mode while a device waters: %j', (run) => {
  home().pendravel = [run as never];
  changeSleepMode(home(), 'P');
  expect(sent).toEqual([]);
  expect(lastPopUp()).toMatchObject({ title: Lan.note, text: Lan.tsno });
  expect(sleepMode(home())).toBe('S');
});

it('shows a new sleep mode at once, keeps it when confirmed, and lets silenced notices speak again', () => {
  void setPreference('wOnRes', 'y');
  changeSleepMode(home(), 'P');
  expect(sleepMode(home())).toBe('P');
  expect(home().tsd).toBeUndefined();
  hear('editTSleep-res', { result: 'Succeed', gMacaddr: HOME, tsd: 'P' });
  expect(home().tsd).toBe('P');
  expect(lastPopUp()?.text).toBe(`${Lan.tsmcs1} ${Lan.tsmcs2}`);
  expect(preferences.wOnRes).toBe('');
});

it('goes back to the confirmed choice after a refusal, a lost answer, and while the gateway is offline', () => {
  changeHistoryDisplay(home(), 'M');
  expect(historyDisplay(home())).toBe('M');
  hear('editWd-res', { result: 'gUpdateError', gMacaddr: HOME });
  expect(historyDisplay(home())).toBe('L');
  expect(lastPopUp()?.text).toBe('Message delivery failed due to network problem. Please try again (gUpdateError).');

  changeWeatherExpiry(home(), 43_200);
  expect(weatherExpiry(home())).toBe(43_200);
  vi.advanceTimersByTime(10_000);
  expect(weatherExpiry(home())).toBe(21_600);

  sent.splice(0);
  home().status = 'Not connected';
  changeWeatherExpiry(home(), 64_800);
  expect(sent).toEqual([]);
  expect(weatherExpiry(home())).toBe(21_600);
});

it('takes over what another phone has changed, without a word', () => {
  hear('editWExp-res', { result: 'Succeed', gMacaddr: CABIN, wExp: 64_800 });
  expect(gateways.value.map(weatherExpiry)).toEqual([21_600, 64_800]);
  expect(popUps).toEqual([]);
});

it('restarts a gateway for its own settings, and needs none for the flow rate that is shown', () => {
  changeGatewaySetting(home(), { item: 'nau', value: true });
  expect([gatewaySetting(home(), 'nau'), home().nau]).toEqual([true, undefined]);
  hear('editGwSetting-res', { result: 'Succeed', gMacaddr: HOME, item: 'nau', value: true });
  expect([home().nau, lastPopUp()?.text]).toEqual([true, Lan.gwRestart]);

  popUps.splice(0);
  home().status = 'Not connected';
  changeGatewaySetting(home(), { item: 'frd', value: 'L' });
  hear('editGwSetting-res', { result: 'Succeed', gMacaddr: HOME, item: 'frd', value: 'L' });
  hear('editGwSetting-res', { result: 'Succeed', gMacaddr: CABIN, item: 'LOff', value: 1 });
  expect(gateways.value.map(({ frd, LOff }) => [frd, LOff])).toEqual([
    ['L', undefined],
    [undefined, 1],
  ]);
  expect(popUps).toEqual([]);
  changeGatewaySetting(home(), { item: 'LOff', value: 1 });
  expect(sent).toHaveLength(2);
  expect(lastPopUp()?.text).toBe(Lan.gOfflineMsg);
});
