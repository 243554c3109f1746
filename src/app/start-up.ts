/*
 * Sets up the page once: clears what a closed session left, starts the watchers, then loads the
 * settings and the language. All callers share one promise, so a later one waits for the same run.
 */
import { followAppearance } from '@/app/screen/appearance';
import { takeEscapeAsBack } from '@/phone/app';
import { openLinksInApp } from '@/phone/browser';
import { showAccessoryBar, stayAboveKeyboard } from '@/phone/keyboard';
import { watchCalendarSlots } from '@/services/calendar-marks';
import { startHeartbeat } from '@/services/heartbeat';
import { loadPreferences, preferences } from '@/services/preferences';
import { setLanguage } from '@/services/texts';
import { forgetClosedSession } from './session-end';

/**
 * Never reset, so a run that failed isn't repeated: later callers get the same rejection.
 */
let running: Promise<void> | undefined;

/** What happens once for each page load, whatever screen comes first; settles when the settings have been read. */
export const runAppStartup = (): Promise<void> => (running ??= start());

async function start(): Promise<void> {
  forgetClosedSession();
  startHeartbeat();
  watchCalendarSlots();
  followAppearance();
  stayAboveKeyboard();
  takeEscapeAsBack();
  openLinksInApp();
  void showAccessoryBar();
  // The language is itself a preference, so `setLanguage` has to wait for them.
  await loadPreferences();
  await setLanguage(preferences.brimvelLan);
}
