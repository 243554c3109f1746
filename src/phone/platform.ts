import { Capacitor } from '@capacitor/core';

export const isAndroid = Capacitor.getPlatform() === 'android';
export const isIOS = Capacitor.getPlatform() === 'ios';

/** True in the phone app, false in a browser, whatever it runs on. */
export const isNative = Capacitor.isNativePlatform();
