import { IonApp, IonContent, IonicVue, IonPage } from '@ionic/vue';
import { createApp, h, ref } from 'vue';
import '@ionic/vue/css/core.css';

/** The least that an Ionic app can show: a line of text. With a session the line waits for the device list. */
const { token, userId } = sessionStorage as { token?: string; userId?: string };
const text = ref(token ? '' : 'Hello');
if (token) void showFirstGateway();

const line = () => h(IonApp, () => h(IonPage, () => h(IonContent, () => text.value && h('article', text.value))));
createApp(line).use(IonicVue, { mode: 'ios' }).mount('#app');

async function showFirstGateway(): Promise<void> {
  const response = await fetch(`/get-gateways?userId=${userId}`, { headers: { Authorization: `Bearer ${token}` } });
  const list = new TextDecoder().decode(await response.arrayBuffer());
  text.value = (JSON.parse(list) as { device: { nexora: { name: string }[] } }).device.nexora[0].name;
}
