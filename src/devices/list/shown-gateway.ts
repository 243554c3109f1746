import { abilities } from '@/app/garden/capabilities';
import { shown, shownGateway, shownGatewayIndex } from '@/app/garden/shown';
import { closePopUps, openPopUp } from '@/app/screen/pop-ups';
import { warnOfLowBatteries } from '@/devices/live/battery';
import { forgetPastEcoPause } from '@/devices/live/eco-pause';
import { remember } from '@/phone/memory';
import type { GatewayRecord } from '@/protocol/records';
import { gatewayOf, gateways } from '@/services/account';
import { restoreShownDevices, settleViewForm, storeDevicePositions } from './device-choice';
import { warnOfWrongDates } from './interval-dates';

/**
 * Shows a gateway: at the start, and when the user chooses another. If that gateway is gone, the first one is shown.
 * The screens follow `shown.gateway` by themselves.
 */
export function goToGateway(macaddr = shown.gateway): void {
  shown.gateway = (gatewayOf(macaddr) ?? gateways.value[0])?.macaddr ?? '';
  if (!shownGateway.value) return;
  settleViewForm();
  prepareGateway(shownGateway.value);
}

/** Called after a new device list. Unlike `goToGateway`, it keeps the choice between name buttons and list. */
export function refreshShownGateway(): void {
  if (shownGateway.value) prepareGateway(shownGateway.value);
  else goToGateway();
}

/** Stores the positions of what is on screen, by which the next start finds it. Called when they may have changed. */
export function storePositions(): void {
  if (!abilities.storesPositions) return;
  storeGatewayPosition();
  storeDevicePositions();
}

export const openGatewayList = (): void => void openPopUp('gateway-list');

export function chooseGateway(macaddr: string): void {
  closePopUps('gateway-list');
  goToGateway(macaddr);
}

/** The gateway that the address names by its position; the first, if it names none. */
export function gatewayInAddress(): string | undefined {
  const position = /^#\/get-gateways\/(\d+)$/.exec(location.hash)?.[1];
  return gateways.value[Number(position ?? 0)]?.macaddr;
}

function prepareGateway({ macaddr, pendravel = [] }: GatewayRecord): void {
  restoreShownDevices();
  storePositions();
  pendravel.forEach(forgetPastEcoPause);
  warnOfLowBatteries(pendravel);
  warnOfWrongDates(macaddr);
}

/**
 * Stores the gateway's position for the next sign-in, and in the address for a reload of the page. The router must not
 * notice the new address: it would open a new page.
 */
function storeGatewayPosition(): void {
  const position = String(shownGatewayIndex.value);
  remember('nexoraIndex', position);
  if (location.hash.startsWith('#/get-gateways/')) {
    history.replaceState(history.state, '', `#/get-gateways/${position}`);
  }
}
