import { ref } from 'vue';
import { readPassword, keepPassword } from '@/phone/credentials';
import { readSetting, writeSetting } from '@/phone/files';
import { showAccessoryBar } from '@/phone/keyboard';
import { registerPush } from '@/phone/push';
import { watchCalendarSlots } from '@/services/calendar-marks';
import { settings } from '@/services/settings';
import { loadPreferences } from '@/services/preferences';
import { startHeartbeat } from '@/services/heartbeat';
import { followAppearance } from './appearance';

/** The sign-in that the user let the phone keep. The password stays in memory, for the sign-in alone. */
export interface SavedCredentials {
  username: string;
  password: string;
  invitee: boolean;
}

/** Filled when the kept sign-in has been read; the sign-in screen waits for it. */
export const savedCredentials = ref<SavedCredentials>();

/** What happens once for each page load, whatever screen comes first. */
export async function runAppStartup(): Promise<void> {
  startHeartbeat();
  watchCalendarSlots();
  followAppearance();
  void registerPush(settings.pushAppId);
  void showAccessoryBar();
  await Promise.all([loadPreferences(), loadCredentials()]);
}

async function loadCredentials(): Promise<void> {
  const text = await readSetting('credentials').catch(() => undefined);
  const file = parseCredentials(text);
  if (!file) return;
  const password = file.password ? await takeOverPassword(file) : await readPassword().catch(() => undefined);
  savedCredentials.value = { username: file.username, invitee: file.invitee, password: password ?? '' };
}

/** A file of an earlier version still holds the password: it is rewritten once the secure store has taken that. */
async function takeOverPassword({ username, invitee, password }: SavedCredentials): Promise<string> {
  if (await keepPassword(password)) await writeSetting('credentials', JSON.stringify({ username, invitee }));
  return password;
}

function parseCredentials(text: string | undefined): SavedCredentials | undefined {
  try {
    const file = JSON.parse(text ?? '') as Record<string, unknown> | null;
    if (typeof file !== 'object' || !file || typeof file.username !== 'string') return undefined;
    const password = typeof file.password === 'string' ? file.password : '';
    return { username: file.username, password, invitee: String(file.invitee) === 'true' };
  } catch {
    return undefined;
  }
}
