import { createRouter, createWebHashHistory } from '@ionic/vue-router';
import type { Component } from 'vue';
import type { Panel } from './panels';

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

export const addresses: Record<Screen, string> = {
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

/** What a page puts into its main screen. */
export interface MainContent {
  panels: Partial<Record<Panel, Loader>>;
  /** Fetches what the panels show, and shows the first of them. */
  open: () => unknown;
}

/** An unknown address opens the home screen. */
export function createAppRouter<Name extends Screen>(
  paths: Record<Name, string>,
  screens: Record<Name, Loader>,
  main: MainContent,
): ReturnType<typeof createRouter> {
  const names = Object.keys(paths) as Name[];
  const router = createRouter({
    history: createWebHashHistory(),
    routes: [
      ...names.map((name) => ({ name, path: paths[name], component: screens[name], props: name === 'main' && main })),
      { path: '/:unknown(.*)*', redirect: '/' },
    ],
  });
  // What the main screen holds belongs to one user, and the next one may sign in on any other screen.
  router.afterEach((to, from) => {
    if (from.name === 'main' && to.name !== 'main') location.reload();
  });
  return router;
}
