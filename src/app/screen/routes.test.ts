import { expect, it, vi } from 'vitest';
import { exitApp, onBackButton } from '@/phone/app';
import { popUps } from './pop-ups';
import { appRoutes, createAppRouter, type Loader, type Screen } from './routes';

vi.mock('@/phone/app');

const open = (screens: Partial<Record<Screen, Loader>> = {}) => {
  const all = Object.fromEntries(Object.keys(appRoutes).map((name) => [name, () => Promise.resolve({})]));
  return createAppRouter(appRoutes, { ...(all as Record<Screen, Loader>), ...screens }, { panels: {}, open: () => {} });
};

it('a screen that can’t be fetched stays closed, and the user learns why', async () => {
  const router = open({ 'contractor-signin': () => Promise.reject(new Error()) });
  await router.push('/');
  await router.push('/contractor');
  expect([router.currentRoute.value.name, popUps[0]?.props.title]).toEqual(['home', 'App Offline']);
});

it('the back key leaves the app where there is no step back', async () => {
  const router = open();
  const back = vi.spyOn(router, 'back').mockReturnValue();
  const [, pressKey] = vi.mocked(onBackButton).mock.lastCall!;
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
