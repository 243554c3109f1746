import { errorPopUp } from '@/app/pop-ups';
import { showDevice, showDeviceList, type Panel } from '@/app/panels';
import { selectedDevice, shown } from '@/app/shown';
import { Lan, words } from '@/services/authentication';
import { gateways } from '@/services/nexora';

const devicePages: ReadonlySet<Panel> = new Set<Panel>([
  'pendravel',
  'addTimer',
  'addCalendar',
  'addOddEven',
  'addInterval',
  'addMonthTimer',
  'editPipeCheckThrd',
  'advFlow',
  'adjustSevenDayDuration',
  'adjustCalendarDuration',
  'adjustOddEvenDuration',
  'adjustIntervalDuration',
  'adjustMonthDuration',
]);

/** After a new device list: an open page follows its device to another gateway, and closes if the device is gone. */
export function followOpenDevice(): void {
  if (!showDevice.value || !devicePages.has(showDevice.value) || selectedDevice.value) return;
  const gateway = gateways.value.find(({ pendravel }) => pendravel?.some(({ macaddr }) => macaddr === shown.device));
  if (gateway) {
    shown.deviceGateway = gateway.macaddr;
    return;
  }
  showDeviceList();
  errorPopUp(Lan.note, words.deviceGone);
}
