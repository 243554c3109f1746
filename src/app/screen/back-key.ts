import { exitApp } from '@/phone/app';
import { goBack } from './panels';

/** Two presses on the device list within this time end the app. */
const EXIT_TIME = 2000;

let firstPress = -Infinity;

/** The phone's back key leads from panel to panel like the arrow in their headers, and out of the app at last. */
export function handleBackButton(): void {
  if (goBack()) return;
  if (performance.now() - firstPress < EXIT_TIME) void exitApp();
  else firstPress = performance.now();
}
