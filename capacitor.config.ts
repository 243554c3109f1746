import type { CapacitorConfig } from '@capacitor/cli';
import { KeyboardResize } from '@capacitor/keyboard';

const config: CapacitorConfig = {
  appId: 'com.brimvel.app',
  appName: 'Brimvel',
  webDir: 'dist',
  // The push plugin receives notifications itself.
  ios: { handleApplicationNotifications: false },
  plugins: {
    // The app takes the picture away as soon as it has something to show; at the latest, it leaves by itself.
    // Without the 0 it would fade out, and Android 12 would crash an app that is left while it shows.
    SplashScreen: { launchShowDuration: 3000, launchFadeOutDuration: 0 },
    // The page itself makes room for the keyboard.
    Keyboard: { resize: KeyboardResize.None },
    SystemBars: { initialViewportFitValueHint: 'cover' },
  },
};

export default config;
