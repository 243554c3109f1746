import { beforeEach, expect, it, vi } from 'vitest';
import { popUps } from '@/app/screen/pop-ups';
import { openInBrowser } from '@/phone/browser';
import { isAppInstalled, openApp } from '@/phone/launcher';
import { composeMail } from '@/phone/mail';
import { user } from '@/services/account';
import { session } from '@/services/session';
import { settings } from '@/services/settings';
import { Lan, language } from '@/services/texts';
import { onGetHealthCheckTokenRes } from './health-check';
import {
  openAntiFreezePage,
  openDeviceOfflineHelp,
  openFacebook,
  openFaq,
  openReviewPage,
  openVideos,
  writeFeedback,
} from './help-links';

vi.mock('@/phone/browser');
vi.mock('@/phone/mail');
vi.mock('@/phone/launcher');

const opened = () => vi.mocked(openInBrowser).mock.calls.map(([address]) => address.replace(settings.webSite, ''));

beforeEach(() => {
  vi.clearAllMocks();
  language.value = 'en';
});

it.each([
  ['en', ['/#!/faq', '/#!/how-to-videos', '/#!/smart-anti-freeze-protection', '/#!/faq/en/']],
  ['zh-Hans', ['/#!/faq', '/#!/how-to-videos/zh-Hans', '/#!/smart-anti-freeze-protection', '/#!/faq/en/']],
  ['de', ['/#!/faq/de', '/#!/how-to-videos/de', '/#!/smart-anti-freeze-protection/de', '/#!/faq/de/']],
] as const)('help in the language %s', (code, [faq, videos, frost, article]) => {
  language.value = code;
  openFaq();
  openVideos();
  openAntiFreezePage();
  openDeviceOfflineHelp();
  expect(opened()).toEqual([
    faq,
    videos,
    frost,
    `${article}improve-wireless-performance-between-gateway-and-end-device`,
  ]);
});

it('what is put into an address is encoded', () => {
  user.value = {};
  session.set('email', 'a+b&c@example.com');
  openReviewPage();
  onGetHealthCheckTokenRes({ result: 'Succeed', token: 'a&b=c#d' });
  expect(opened()).toEqual([
    '/#!/write-review-for-brimvel-product?email=a%2Bb%26c%40example.com&reviewLan=en',
    '/health/auth?token=a%26b%3Dc%23d',
  ]);
});

it('a build without the maker’s web site tells strangers nothing about a user', () => {
  vi.stubEnv('PROD', true);
  session.set('email', 'ann@example.com');
  openReviewPage();
  onGetHealthCheckTokenRes({ result: 'Succeed', token: 'secret' });
  vi.unstubAllEnvs();
  expect(opened()).toEqual(['/#!/write-review-for-brimvel-product?email=&reviewLan=en']);
  expect(popUps.map(({ props }) => props.text)).toEqual([Lan.ofailtry]);
});

it('a letter to the maker says who writes', async () => {
  session.set('userName', 'willow');
  vi.mocked(composeMail).mockRejectedValue(new Error('no mail program'));
  const written = writeFeedback();
  popUps[0].close(true);
  await written;
  const body = `Username: willow (${Lan.noDel})`;
  expect(composeMail).toHaveBeenCalledWith({ to: settings.supportEmail, subject: Lan.enquiry, body });
});

it('the social page opens in its app, or else in the browser', async () => {
  vi.mocked(isAppInstalled).mockResolvedValue(true);
  vi.mocked(openApp).mockResolvedValueOnce(true).mockRejectedValueOnce(new Error('gone'));
  await openFacebook();
  expect(openInBrowser).not.toHaveBeenCalled();
  await openFacebook();
  expect(openInBrowser).toHaveBeenCalledWith(settings.socialPage);
  expect(openApp).toHaveBeenCalledWith(`fb://page/${settings.socialPageId}`);
});
