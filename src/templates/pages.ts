import type { PopUpPage } from '@/app/page-names';
import type { Panel } from '@/app/panels';
import type { Loader, Screen } from '@/app/routes';

/** The component of a lazily loaded template. */
const page =
  (load: () => Promise<{ default: object }>): Loader =>
  async () =>
    (await load()).default;

/** Screens with an address. */
export const screens: Record<Screen, Loader> = {
  home: page(() => import('./auth/HomeScreen.vue')),
  authSignup: page(() => import('./auth/HomeScreen.vue')),
  forgot: page(() => import('./auth/HomeScreen.vue')),
  forgotUsername: page(() => import('./auth/HomeScreen.vue')),
  'contractor-signin': page(() => import('./auth/HomeScreen.vue')),
  'contractor-signup': page(() => import('./auth/HomeScreen.vue')),
  'list-inviters': page(() => import('./auth/HomeScreen.vue')),
  'contractor-add-client': page(() => import('./auth/HomeScreen.vue')),
  'contractor-add-existing-client': page(() => import('./auth/HomeScreen.vue')),
  main: page(() => import('./main/MainScreen.vue')),
};

/** Panels of the main screen. */
export const panels: Partial<Record<Panel, Loader>> = {
  all: page(() => import('./devices/DeviceList.vue')),
};

/** Everything that opens over the screen. */
export const popUpPages: Record<PopUpPage, Loader> = {
  notice: page(() => import('./app/NoticePopUp.vue')),
  'time-picker': page(() => import('./app/TimePicker.vue')),
  'show-info-location-modal': page(() => import('./app/LocationInfo.vue')),
  'list-nexora-modal': page(() => import('./devices/GatewayList.vue')),
};

/** Those that take the whole screen; all others stand in its middle. */
export const fullPages: ReadonlySet<PopUpPage> = new Set<PopUpPage>(['list-nexora-modal']);
