import { createRouter, createWebHashHistory } from '@ionic/vue-router';
import type { Component } from 'vue';
import { START_LOCATION, type Router } from 'vue-router';
import { tellOffline } from '@/app/link/guards';
import { exitApp, onBackButton } from '@/phone/app';
import { isSignedIn } from '@/services/session';
import type { Panel } from './panels';

export interface Route {
  path: string;
  /** Without a session, the address opens the home screen. */
  needsSession?: boolean;
  /** The history begins anew with this screen: no step back leads to what came before. */
  isRoot?: boolean;
}

export const appRoutes = {
  home: { path: '/', isRoot: true },
  authSignup: { path: '/auth/signup' },
  forgot: { path: '/password/forgot' },
  forgotUsername: { path: '/auth/forgotUsername' },
  'contractor-signin': { path: '/contractor' },
  'contractor-signup': { path: '/contractor-signup' },
  'list-inviters': { path: '/list-inviters', needsSession: true, isRoot: true },
  'contractor-add-client': { path: '/contractor-add-client', needsSession: true },
  'contractor-add-existing-client': { path: '/contractor-add-existing-client', needsSession: true },
  main: { path: '/get-gateways/:position', needsSession: true, isRoot: true },
} satisfies Record<string, Route>;

/** The screens that have an address. */
export type Screen = keyof typeof appRoutes;

export type Loader = () => Promise<Component>;

/** What a page puts into its main screen. */
export interface MainContent {
  panels: Partial<Record<Panel, Loader>>;
  /** Fetches what the panels show, and shows the first of them. */
  open: () => unknown;
}

/** An unknown address opens the home screen. */
export function createAppRouter<Name extends Screen>(
  routes: Record<Name, Route>,
  screens: Record<Name, Loader>,
  main: MainContent,
): Router {
  const router = createRouter({
    history: createWebHashHistory(),
    routes: [
      ...(Object.keys(routes) as Name[]).map((name) => {
        const { path, ...meta } = routes[name];
        return { name, path, meta, component: screens[name], props: name === 'main' && main };
      }),
      { path: '/:unknown(.*)*', redirect: '/' },
    ],
  });
  endHistoryAtRoots(router);
  router.beforeEach((to) => (to.meta.needsSession && !isSignedIn() ? '/' : true));
  router.beforeEach(({ name }) => loadOrTellOffline(screens[name as Name]));
  // Another user may sign in after the main screen is left: loading the page anew removes all that it held.
  router.afterEach((to, from, failure) => {
    if (!failure && from.name === 'main' && to.name !== 'main') location.reload();
  });
  return router;
}

/** Whether a screen's code can be loaded. If not, the screen stays closed, and the user is told why. */
async function loadOrTellOffline(load: Loader): Promise<boolean> {
  try {
    await load();
    return true;
  } catch {
    tellOffline();
    return false;
  }
}

/**
 * A browser's history can't be emptied. So steps back to before the last root, or to before this page was loaded, are
 * refused. When no other step is left, the phone's back key closes the app.
 */
function endHistoryAtRoots(router: Router): void {
  const position = () => router.options.history.state.position as number;
  let root = position();
  router.beforeEach(() => position() >= root);
  router.afterEach((to, from, failure) => {
    if (!failure && (to.meta.isRoot || from === START_LOCATION)) root = position();
  });
  onBackButton('history', () => (position() > root ? router.back() : void exitApp()));
}
