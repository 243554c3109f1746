import { phoneOffline, refused } from '@/app/guards';
import { whileCovered } from '@/app/overlay';
import { errorPopUp } from '@/app/pop-ups';
import { readAppVersion } from '@/phone/app';
import { describeDevice } from '@/phone/device';
import { playerId } from '@/phone/push';
import { Lan, language } from '@/services/authentication';
import { httpPost, messageOf } from '@/services/http';
import { preferences } from '@/services/preferences';
import type { DatePattern, TemperatureUnit } from '@/protocol/users';
import { startOwnerSession } from './session-start';

export async function signIn(form: { username: string; password: string }): Promise<boolean> {
  if (refused(phoneOffline)) return false;
  try {
    startOwnerSession(await whileCovered(httpPost('/auth/signin', await signInBody(form))));
    return true;
  } catch (error) {
    errorPopUp(Lan.errorTitle, messageOf(error, Lan.failConServer));
    return false;
  }
}

async function signInBody({ username, password }: { username: string; password: string }) {
  const version = await readAppVersion();
  return {
    username: username.trim(),
    password: password.trim(),
    deviceInfo: await describeDevice(),
    lastSignedIn: new Date().toString(),
    appVer: version.name,
    appVerCode: version.code,
    pId: playerId.value,
    lan: language.value,
    tUnit: preferences.tUnit as TemperatureUnit,
    dPat: preferences.DatePattern as DatePattern,
  };
}
