import { IonicVue } from '@ionic/vue';
import { createApp, type Plugin } from 'vue';
import { presentWith } from '@/app/screen/pop-ups';
import { runAppStartup } from '@/app/start-up';
import { registerPush } from '@/phone/push';
import { followTextSize } from '@/phone/text-size';
import { preferences } from '@/services/preferences';
import { settings } from '@/services/settings';
import { setLanguage } from '@/services/texts';
import App from './App.vue';
import { popUpPages } from './pages';
import { presentPopUp } from './present-pop-up';
import './theme/index.css';

/** Starts the app in the page that has just loaded, with that page's screens. */
export async function startPage(router: Plugin): Promise<void> {
  presentWith(presentPopUp);
  const startUp = runAppStartup();
  // The first text to show is already in the user's language and size; without them the app starts all the same.
  await Promise.allSettled([setLanguage(preferences.brimvelLan), followTextSize()]);
  createApp(App).use(IonicVue, { mode: 'ios', hardwareBackButton: true }).use(router).mount('#app');
  // On Android the push service holds up all others while it starts: it has to wait for the page and the settings.
  void startUp.then(() => registerPush(settings.pushAppId));
  // The code of notices is loaded now, as a notice may have to tell that the network is gone.
  void popUpPages.notice();
}
