import { expect, it, vi } from 'vitest';
import { exitApp, onBackButton } from '@/phone/app';
import { appRoutes, createAppRouter, type Loader, type Screen } from './routes';

vi.mock('@/phone/app');

it('the back key leaves the app where there is no step back', async () => {
  const screens = Object.fromEntries(Object.keys(appRoutes).map((name) => [name, () => Promise.resolve({})]));
  const router = createAppRouter(appRoutes, screens as Record<Screen, Loader>, { panels: {}, open: () => {} });
  const back = vi.spyOn(router, 'back').mockReturnValue();
  const [[, pressKey]] = vi.mocked(onBackButton).mock.calls;
  const counts = () => ({ exits: vi.mocked(exitApp).mock.calls.length, steps: back.mock.calls.length });

  await router.push('/');
  pressKey();
  expect(counts()).toEqual({ exits: 1, steps: 0 });
  await router.push('/contractor');
  pressKey();
  expect(counts()).toEqual({ exits: 1, steps: 1 });
  sessionStorage.setItem('token', 'secret');
  await router.replace('/list-inviters');
  pressKey();
  expect(counts()).toEqual({ exits: 2, steps: 1 });
});
