import { shown } from '@/app/garden/shown';
import { closeForms } from '@/app/screen/forms';
import { panelSteps, showDeviceList, shownPanel, type Panel } from '@/app/screen/panels';
import { errorPopUp, popUps, type PopUpPage } from '@/app/screen/pop-ups';
import { gateways } from '@/services/account';
import { Lan, words } from '@/services/texts';

const devicePages: ReadonlySet<Panel> = new Set<Panel>([
  'device',
  'sevenDayEditor',
  'calendarEditor',
  'oddEvenEditor',
  'intervalEditor',
  'monthEditor',
  'flowThreshold',
  'advancedFlow',
  'adjustSevenDayDuration',
  'adjustCalendarDuration',
  'adjustOddEvenDuration',
  'adjustIntervalDuration',
  'adjustMonthDuration',
]);

const gatewayForms: ReadonlySet<PopUpPage> = new Set<PopUpPage>(['time-zone', 'choose-valve', 'alert-emails']);

/** Lets an open page follow its device to another gateway, and closes pages and forms about a device that is gone. */
export function followOrCloseOpenPages(): void {
  const hasPage = panelSteps.value.some(({ to }) => devicePages.has(to));
  const gateway = gateways.value.find(({ pendravel }) => pendravel?.some(({ macaddr }) => macaddr === shown.device));
  if (hasPage && gateway) shown.deviceGateway = gateway.macaddr;
  const isPageLost = hasPage && !gateway;
  const lostForm = popUps.find(({ about }) => about && !isInAccount(about));
  // The page of a gateway tells the user itself that the gateway is gone.
  if (!isPageLost && (!lostForm || shownPanel.value === 'gateway')) return;
  closeForms();
  if (isPageLost) showDeviceList();
  errorPopUp(Lan.note, !isPageLost && gatewayForms.has(lostForm!.page) ? words.gatewayGone : words.deviceGone);
}

const isInAccount = (id: string): boolean =>
  gateways.value
    .flatMap((gateway) => [gateway, ...(gateway.pendravel ?? []), ...(gateway.ext ?? [])])
    .some(({ macaddr }) => macaddr === id);
