import { createRouter, createWebHashHistory } from '@ionic/vue-router';
import type { Component } from 'vue';

/** The screens that have an address. */
export type Screen =
  | 'home'
  | 'authSignup'
  | 'forgot'
  | 'forgotUsername'
  | 'contractor-signin'
  | 'contractor-signup'
  | 'list-inviters'
  | 'contractor-add-client'
  | 'contractor-add-existing-client'
  | 'main';

const addresses: Record<Screen, string> = {
  home: '/',
  authSignup: '/auth/signup',
  forgot: '/password/forgot',
  forgotUsername: '/auth/forgotUsername',
  'contractor-signin': '/contractor',
  'contractor-signup': '/contractor-signup',
  'list-inviters': '/list-inviters',
  'contractor-add-client': '/contractor-add-client',
  'contractor-add-existing-client': '/contractor-add-existing-client',
  main: '/get-gateways/:nexoraIndex',
};

export type Loader = () => Promise<Component>;

/** An unknown address opens the home screen. */
export function createAppRouter(screens: Record<Screen, Loader>): ReturnType<typeof createRouter> {
  const names = Object.keys(addresses) as Screen[];
  const router = createRouter({
    history: createWebHashHistory(),
    routes: [
      ...names.map((name) => ({ name, path: addresses[name], component: screens[name] })),
      { path: '/:unknown(.*)*', redirect: '/' },
    ],
  });
  // What the main screen holds belongs to one user, and the next one may sign in on any other screen.
  router.afterEach((to, from) => {
    if (from.name === 'main' && to.name !== 'main') location.reload();
  });
  return router;
}
