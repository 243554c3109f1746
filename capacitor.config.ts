import type { CapacitorConfig } from '@capacitor/cli';

const config: CapacitorConfig = {
  appId: 'com.brimvel.app',
  appName: 'Brimvel',
  webDir: 'dist',
  // The push plugin receives them itself.
  ios: { handleApplicationNotifications: false },
  plugins: {
    // The app takes the picture away as soon as it has something to show; at the latest, it leaves by itself.
    SplashScreen: { launchShowDuration: 3000 },
    Keyboard: { autoBackdropColor: 'dom' },
    SystemBars: { initialViewportFitValueHint: 'cover' },
  },
};

export default config;
