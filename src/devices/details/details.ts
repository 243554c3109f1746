import { abilities } from '@/app/garden/capabilities';
import { selectDevice, shownGateway } from '@/app/garden/shown';
import { mainState } from '@/app/screen/main-state';
import { openPanel } from '@/app/screen/panels';
import { errorPopUp } from '@/app/screen/pop-ups';
import { change } from '@/protocol/change';
import type { ModeLetter } from '@/protocol/device-types';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/texts';
import { firmwareObstacle } from './firmware-check';

/** The sections of a device's work-mode tab. */
export type WorkModeSection =
  | 'manualMode'
  | 'intervalMode'
  | 'timerMode'
  | 'oddEvenMode'
  | 'monthMode'
  | 'delayMode'
  | 'masterValve'
  | 'humanMode'
  | 'copyPlan';

interface PageState {
  tab: 'workMode' | 'deviceInfo';
  openedSection?: WorkModeSection;
  /** The section that the page starts at, if not at its top. */
  scrollTo?: WorkModeSection;
}

/** What the device page shows: the tab, and the section that is open. */
export const devicePage = mainState((): PageState => ({ tab: 'workMode' }));

/**
 * Makes a device the one that pages and editors are about. False when its gateway can't serve it: the user has been
 * told, and neither its page nor an editor may open.
 */
export function chooseDevice(device: EndDeviceRecord, gateway = shownGateway.value): boolean {
  const obstacle = gateway && abilities.firmwareTest ? firmwareObstacle(gateway, device) : undefined;
  if (obstacle) errorPopUp(Lan.note, Lan[obstacle.text]);
  if (obstacle?.refuses) return false;
  selectDevice(device, gateway);
  return true;
}

/** Opens a device's page on the tab with its work modes. */
export function openWorkModes(device: EndDeviceRecord, scrollTo?: WorkModeSection): void {
  if (!chooseDevice(device)) return;
  change(devicePage, { tab: 'workMode', openedSection: scrollTo ?? sectionOf(device), scrollTo });
  openPanel('device');
}

/** Opens a device's page on the tab with its details. */
export function openDeviceInfo(device: EndDeviceRecord): void {
  if (!chooseDevice(device)) return;
  change(devicePage, { tab: 'deviceInfo', openedSection: sectionOf(device), scrollTo: undefined });
  openPanel('device');
}

/** Opens a device's page at the section that says how long its button waters. */
export const openManualButton = (device: EndDeviceRecord): void => openWorkModes(device, 'humanMode');

export const openMasterValveSection = (device: EndDeviceRecord): void => openWorkModes(device, 'masterValve');

export const turnToWorkModes = (): void => void (devicePage.tab = 'workMode');

export const turnToDeviceInfo = (): void => void (devicePage.tab = 'deviceInfo');

/** Opens a section, or closes it if it is open. Only one is open at a time. */
export function toggleSection(section: WorkModeSection): void {
  devicePage.openedSection = devicePage.openedSection === section ? undefined : section;
}

const sections: Partial<Record<ModeLetter, WorkModeSection>> = {
  M: 'manualMode',
  D: 'delayMode',
  T: 'timerMode',
  O: 'oddEvenMode',
  I: 'intervalMode',
  Y: 'monthMode',
  Z: 'masterValve',
};

const sectionOf = ({ currentMode }: EndDeviceRecord): WorkModeSection | undefined => sections[currentMode];
