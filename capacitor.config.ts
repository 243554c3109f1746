import type { CapacitorConfig } from '@capacitor/cli';
import { KeyboardResize } from '@capacitor/keyboard';

const config: CapacitorConfig = {
  appId: 'com.brimvel.app',
  appName: 'Brimvel',
  webDir: 'dist',
  // The push plugin receives them itself.
  ios: { handleApplicationNotifications: false },
  plugins: {
    // The app takes the picture away as soon as it has something to show; at the latest, it leaves by itself.
    // Without the 0 it would fade out, and Android 12 would crash an app that is left while it shows.
    SplashScreen: { launchShowDuration: 3000, launchFadeOutDuration: 0 },
    // The page makes room for it.
    Keyboard: { resize: KeyboardResize.None },
    SystemBars: { initialViewportFitValueHint: 'cover' },
  },
};

export default config;
