import { IonicVue } from '@ionic/vue';
import { createApp } from 'vue';
import { presentWith } from '@/app/pop-ups';
import { createAppRouter } from '@/app/routes';
import { runAppStartup } from '@/app/start-up';
import { discoverGateways } from '@/local/found-gateways';
import { setLanguage } from '@/services/authentication';
import { preferences } from '@/services/preferences';
import App from '@/templates/App.vue';
import { screens } from '@/templates/pages';
import { presentPopUp } from '@/templates/present-pop-up';
import '@/templates/theme/index.css';

presentWith(presentPopUp);
void runAppStartup();
void discoverGateways();
// The first text to show is already in the user's language.
await setLanguage(preferences.brimvelLan).catch(() => undefined);

const router = createAppRouter(screens);
createApp(App).use(IonicVue, { mode: 'ios', hardwareBackButton: true }).use(router).mount('#app');
