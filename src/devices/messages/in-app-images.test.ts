import { beforeEach, expect, it, vi } from 'vitest';
import { device, gateway, keepTree } from '@fixtures/garden';
import { setTime } from '@fixtures/time';
import { sendSocketCmd } from '@/app/link/commands';
import { popUps } from '@/app/screen/pop-ups';
import { user } from '@/services/account';
import { session } from '@/services/session';
import {
  fetchDailyImages,
  fetchFirstImages,
  fetchImagePage,
  onGetImageDetailsUrlRes,
  onGetImgFileListRes,
  onGetTestImgFileRes,
  shownImage,
} from './in-app-images';

vi.mock('@/app/link/commands');

const sent = () => vi.mocked(sendSocketCmd).mock.calls.map(([command, payload]) => [command, payload]);
const offer = (files: string[], worldFiles: string[] = []) => onGetImgFileListRes({ files, worldFiles, country: 'GB' });
const shownPicture = () => (popUps.length ? [shownImage.fileName, shownImage.country] : undefined);

beforeEach(() => {
  setTime('2026-06-01T08:00');
  vi.mocked(sendSocketCmd).mockClear();
  session.set('userId', 'me');
  session.set('inviteeLogin', false);
  keepTree(gateway([device({ tType: 7 })], { country: 'gb' }));
  user.value = { imgF: [], lan: 'en' };
});

it('one new picture is shown, those of the country first, and the server hears of it', () => {
  user.value.imgF = ['withdrawn', 'b'];
  offer(['c', 'b'], ['a']);
  expect(shownPicture()).toEqual(['c', 'GB']);
  expect(sent()).toEqual([['updateImgFileList', { userId: 'me', inviteeFlag: 'false', imgF: ['b', 'c'] }]]);

  offer(['c', 'b'], ['a']);
  expect([shownPicture(), popUps.length]).toEqual([['a', 'all'], 1]);
  offer(['c', 'b'], ['a']);
  expect(sent()).toHaveLength(2);
});

it.each([
  ['/x/26010108_newproduct_16_valves.jpg', false],
  ['/x/26010108_newproduct_7_valves.jpg', false],
  ['/x/26010108_newproduct_9_timer.jpg', true],
  ['/x/26010108_newproduct_0_timer.jpg', true],
  ['/x/26010108_newproduct_new_timer.jpg', true],
  ['_newproduct_7_valves.jpg', true],
])('the owner of a two-zone valve controller sees %s: %s', (picture, isShown) => {
  offer([picture]);
  expect(popUps).toHaveLength(isShown ? 1 : 0);
  expect(user.value.imgF).toEqual([picture]);
});

it('pictures are asked for at the start, and again on another day', () => {
  fetchFirstImages();
  vi.advanceTimersByTime(1000);
  expect(sent()).toEqual([['getImgFileList', { gWcountry: 'GB' }]]);
  offer([]);
  fetchDailyImages();
  expect(sent()).toHaveLength(1);
  vi.setSystemTime(new Date('2026-06-02T08:00'));
  fetchDailyImages();
  fetchDailyImages();
  expect(sent()).toHaveLength(2);
});

it('who switches pictures off gets none from then on', () => {
  fetchFirstImages();
  user.value.iam = true;
  vi.advanceTimersByTime(1000);
  fetchDailyImages();
  offer(['late']);
  expect([sent(), popUps.length]).toEqual([[], 0]);
});

it('the page of a picture opens only at a web address, and takes its place', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  vi.spyOn(console, 'warn').mockReturnValue();
  offer(['a']);
  onGetTestImgFileRes({ files: ['test'] });
  fetchImagePage();
  expect(sent().at(-1)).toEqual(['getImageDetailsUrl', { fileName: 'test', country: 'GB', lan: 'en' }]);
  onGetImageDetailsUrlRes({ result: 'uNotFound' });
  expect(popUps).toHaveLength(1);
  onGetImageDetailsUrlRes({ result: 'Success', url: 'javascript:alert(1)' });
  onGetImageDetailsUrlRes({ result: 'Success', url: 'https://example.com/offer' });
  expect(open.mock.calls.map(([url]) => url)).toEqual(['https://example.com/offer']);
  expect(popUps).toHaveLength(0);
});
