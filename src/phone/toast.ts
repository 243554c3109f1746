import { toastController } from '@ionic/vue';

/** Shows a short text in the middle of the screen for `ms`; resolves when it is there. */
export async function toast(text: string, ms = 2000): Promise<void> {
  const shown = await toastController.create({ message: text, duration: ms, position: 'middle' });
  await shown.present();
}
