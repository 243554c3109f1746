import { IonApp, IonContent, IonicVue, IonPage } from '@ionic/vue';
import '@ionic/vue/css/core.css';
import { createApp, h } from 'vue';

/** The least that an Ionic app can show: a line of text. */
const line = () => h(IonApp, () => h(IonPage, () => h(IonContent, () => h('article', 'Hello'))));
createApp(line).use(IonicVue, { mode: 'ios' }).mount('#app');
