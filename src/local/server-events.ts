import { whileCovered } from '@/app/overlay';
import { showDeviceList } from '@/app/panels';
import { serverEvents } from '@/app/server-events';
import { closeTakenSession, signOut } from '@/app/session-end';
import type { Switchboard } from '@/app/switchboard';
import { toast } from '@/phone/toast';
import { Lan } from '@/services/authentication';
import { reachedGateway } from '@/services/nexora';
import { onWateringHistoryRes } from './history';
import { withDirectPlans } from './plan-replies';
import { withAmendedLists } from './server-lists';
import { withSuccessTexts } from './success-texts';
import { withSuspension } from './suspend-answers';
import { onTestPointWeather } from './weather-test';

/** How long the word about a sign-in elsewhere stands. */
const ELSEWHERE_TOAST = 3000;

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
  repeatSignin: () => void onRepeatSignin(),
};

/** What this page does with each message of the server. */
export const localEvents: Switchboard = withSuccessTexts(
  withSuspension(withDirectPlans(withAmendedLists({ ...serverEvents, ...ownHandlers }))),
);

async function onRepeatSignin(): Promise<void> {
  await toast(Lan.loggedout, ELSEWHERE_TOAST);
  setTimeout(() => void closeTakenSession(whileCovered(signOut(), `${Lan.loggingout}...`)), ELSEWHERE_TOAST + 10);
}
