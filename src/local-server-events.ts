import type { Switchboard } from '@/app/link/switchboard';
import { whileCovered } from '@/app/screen/overlay';
import { showDeviceList } from '@/app/screen/panels';
import { closeTakenSession, signOut } from '@/app/session-end';
import { toast } from '@/phone/toast';
import { reachedGateway } from '@/services/account';
import { Lan } from '@/services/texts';
import { withDirectPlans } from './local/plans/plan-replies';
import { withSuspension } from './local/plans/suspend-answers';
import { onWateringHistoryRes } from './local/server/history';
import { withAmendedLists } from './local/server/server-lists';
import { withSuccessTexts } from './local/server/success-texts';
import { onTestPointWeather } from './local/server/weather-test';
import { serverEvents } from './server-events';

/** How long the notice about a sign-in on another phone stands, in ms. */
const ELSEWHERE_TOAST_MS = 3000;

/** Where this page does more, or something else, than the app's handler. */
const ownHandlers: Partial<Switchboard> = {
  'addPendravel-res'(reply, sent) {
    serverEvents['addPendravel-res'](reply, sent);
    if (sent && reply.result === 'Existing') showDeviceList();
  },

  updateNexoraStatus(push, sent) {
    const reached = reachedGateway.value;
    if (reached?.macaddr === push.gMacaddr && push.status) reached.server_linked = push.status !== 'Not connected';
    serverEvents.updateNexoraStatus(push, sent);
  },

  'wateringHistory-res': onWateringHistoryRes,
  'getWateringWeatherData-res': onTestPointWeather,
  repeatSignin: () => void closeTakenSession(signOutAfterToast()),
};

/** What this page does with each message of the server. */
export const localEvents: Switchboard = withSuccessTexts(
  withSuspension(withDirectPlans(withAmendedLists({ ...serverEvents, ...ownHandlers }))),
);

async function signOutAfterToast(): Promise<void> {
  await toast(Lan.loggedout, ELSEWHERE_TOAST_MS);
  await new Promise((resolve) => setTimeout(resolve, ELSEWHERE_TOAST_MS + 10));
  await whileCovered(signOut(), `${Lan.loggingout}...`);
}
