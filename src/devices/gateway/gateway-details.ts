import { computed } from 'vue';
import { gatewayFirmware, radioFirmware } from '@/app/garden/capabilities';
import { shownGateway } from '@/app/garden/shown';
import { closeForms } from '@/app/screen/forms';
import { mainState } from '@/app/screen/main-state';
import { closePanel, openPanel, type Panel } from '@/app/screen/panels';
import { errorPopUp } from '@/app/screen/pop-ups';
import { flowMeter, valveController } from '@/protocol/device-types';
import { gCdVerLed, gVerChannelSetup, gVerF6, gVerSmallFlowMeter } from '@/protocol/limits';
import type { GatewayRecord } from '@/protocol/records';
import { gatewayOf, systemParameters } from '@/services/account';
import { Lan, words } from '@/services/texts';

const page = mainState(() => ({ gateway: '' }));

export const openedGateway = computed<GatewayRecord | undefined>(() => gatewayOf(page.gateway));

export function openGateway(gateway = shownGateway.value): void {
  if (!gateway) return;
  page.gateway = gateway.macaddr;
  openPanel('gateway');
}

/** Closes a panel because another phone has removed its gateway from the account. */
export function leaveLostGateway(panel: Panel = 'gateway'): void {
  // The channel scan may cover the gateway's page.
  closePanel('channel');
  closeForms();
  closePanel(panel);
  errorPopUp(Lan.note, words.gatewayGone);
}

/** What a gateway's firmware lets the user set, and whether its devices measure the water. */
export function gatewayOptions({ gVer, pendravel = [] }: GatewayRecord) {
  const version = gatewayFirmware(gVer);
  const radio = radioFirmware(gVer);
  return {
    canScanChannels: radio >= systemParameters.value.cdVer && version >= gVerChannelSetup,
    hasLightSwitch: version >= gVerSmallFlowMeter,
    switchesAllLights: radio >= gCdVerLed,
    canUpdateItself: version >= gVerF6,
    measuresWater: pendravel.some(({ tType = 0 }) => flowMeter.has(tType) || valveController.has(tType)),
  };
}

/** The gateway's MAC address follows from its ID. */
export function gatewayMac(macaddr: string): string {
  const pairs = macaddr.match(/../g) ?? [];
  return [firstMacByte(pairs[4]), pairs[5], pairs[2], pairs[3], pairs[0], pairs[1]].join('-');
}

/** The first byte of the MAC address, marked as "locally administered" and as the address of a single device. */
export function firstMacByte(input = ''): string {
  const value = (Number.parseInt(input, 16) || 0) & 0xfc;
  return (value | 0x02).toString(16).toUpperCase().padStart(2, '0');
}

/**
 * The login of the gateway's own admin page. It comes percent-encoded three times and stays so in the record; the plain
 * text exists only while it is shown.
 */
export const adminLogin = ({ adm = '', admPw = '' }: GatewayRecord): { name: string; password: string } => ({
  name: decodeThrice(adm),
  password: decodeThrice(admPw),
});

function decodeThrice(text: string): string {
  try {
    return decodeURIComponent(decodeURIComponent(decodeURIComponent(text)));
  } catch {
    return text;
  }
}
