import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { device, gateway, keepTree } from '@fixtures/garden';
import { answer, texts, told } from '@fixtures/pop-ups';
import { lastPayload, sentCommands } from '@fixtures/socket';
import { dispatch } from '@/app/link/link';
import { popUps, type NoticeProps } from '@/app/screen/pop-ups';
import { updateFirmware } from '@/devices/gateway/firmware-update';
import { openDeviceHistory } from '@/history/waterings/fetch';
import { localEvents } from '@/local-server-events';
import { takeOverHistory } from '@/local/server/history';
import { getTestPoint5Weather } from '@/local/server/weather-test';
import { openInBrowser } from '@/phone/browser';
import { gateways, user } from '@/services/account';
import { settings } from '@/services/settings';
import { Lan, language, words } from '@/services/texts';
import { offerUpdate, openAppManual, openFaq, openReviewPage } from './help-links';
import { setLocalFirmware } from './values';

vi.mock('@/phone/browser');

const lawn = device();

beforeAll(() => {
  takeOverHistory();
  setLocalFirmware();
});

beforeEach(() => {
  language.value = 'en';
  keepTree(gateway([lawn], { _id: 'key' }));
});

it.each([
  ['tNotFound', '30 days', 2],
  ['Succeed', '30 days', 1],
  ['tFindError', Lan.noWatering4, 1],
])('a history that ends with %s and no records', (result, text, buttons) => {
  openDeviceHistory(lawn);
  const another = { mac: 'D00000000000000F', Y: 20260620, H: 6, M: 0, D: 5 };
  dispatch(localEvents, 'wateringHistory-res', { result: 'Succeed', record: [another] });
  dispatch(localEvents, 'wateringHistory-res', { result });
  expect(popUps).toHaveLength(1);
  expect(told()).toContain(text);
  expect((popUps[0].props as unknown as NoticeProps).buttons).toHaveLength(buttons);
});

it.each([
  ['a030140', { dataStore: 'B', gVer: 40_417 }],
  ['B030140', { dataStore: 'A', gVer: 40_417 }],
  ['C030140', undefined],
  ['B050001', undefined],
])('new firmware for %s', async (gVer, order) => {
  void updateFirmware(Object.assign(gateways.value[0], { gVer }));
  await answer(true);
  if (popUps.length) await answer(true);
  expect(lastPayload('downloadFwFromApp')).toEqual(order && expect.objectContaining(order));
});

it.each([
  [openFaq, `${settings.webSite}/#!/faq`, () => Lan.faqErr],
  [openAppManual, `${settings.webSite}/#!/app-manual`, () => Lan.appErr],
  [
    () => openReviewPage('K4&'),
    `${settings.webSite}/#!/write-review-for-brimvel-water-timer?email=a%40example.com&product=K4%26`,
    () => Lan.loadPageErr,
  ],
  [() => Promise.all([offerUpdate('News'), answer(true)]), settings.iosStorePage, () => words.gotoas],
])('a page that does not open says so: %#', async (open, address, text) => {
  language.value = 'de';
  user.value.email = 'a@example.com';
  vi.mocked(openInBrowser).mockResolvedValueOnce(true).mockResolvedValueOnce(false);
  await open();
  expect([vi.mocked(openInBrowser).mock.lastCall, told()]).toEqual([[address], undefined]);
  await open();
  expect(told()).toBe(text());
});

it('the weather of a test point is shown as it comes, and so is a failure', () => {
  for (const reply of [{ result: 'success', data: 'Dry' }, { result: 'error' }]) {
    getTestPoint5Weather();
    dispatch(localEvents, 'getWateringWeatherData-res', reply);
  }
  expect([sentCommands().length, lastPayload('getWateringWeatherData')]).toEqual([2, { lngLat: '47.6,-122.3' }]);
  expect(texts()).toEqual(['Dry', 'Failed. Please try again.']);
});
