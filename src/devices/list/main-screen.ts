import { resetMainState } from '@/app/screen/main-state';
import { owners } from '@/auth/owner-list';
import { watchReturns } from '@/devices/live/turned-off';
import { watchMissingReports } from '@/devices/live/watering-reports';
import { owner, user } from '@/services/account';
import { isInviteeSession, session } from '@/services/session';
import { renewTreeAtNight, watchGatewayDay } from './gateway-day';

/** Prepares the main screen, whether its gateways are reached through the server or on the home network. */
export function prepareMainScreen(): void {
  resetMainState();
  watchMissingReports();
  watchReturns();
  watchGatewayDay();
  renewTreeAtNight();
  restoreViewedOwner();
}

/** What an invitee or contractor may do depends on whose garden is shown, which a reload of the page forgets. */
function restoreViewedOwner(): void {
  if (!isInviteeSession()) return;
  owner.value ??= owners.value.find(({ userId }) => userId === session.get('ownerId'));
  user.value.iam = session.is('iam');
}
