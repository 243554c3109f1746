import { computed, watch, watchEffect } from 'vue';
import { shown, shownGateway } from '@/app/garden/shown';
import { mainState } from '@/app/screen/main-state';
import { shownPanel } from '@/app/screen/panels';
import { remember } from '@/phone/memory';
import { DeviceType } from '@/protocol/device-types';
import type { DataBoxRecord, EndDeviceRecord, ExtenderRecord } from '@/protocol/records';
import { devicesInView, letHiddenDevicesGo } from './hidden-devices';

/**
 * Watering devices, data boxes, extenders: the list shows one kind at a time. The phone stores them by these letters.
 */
export type DeviceKind = 'pn' | 'dw' | 'ext';

/** One device at a time behind name buttons, or all in a list. */
export type ViewForm = 'T' | 'L';

interface Lists {
  pn: EndDeviceRecord[];
  dw: DataBoxRecord[];
  ext: ExtenderRecord[];
}

interface View {
  form?: ViewForm;
  /** By the ID of the gateway: the kind shown last, and the ID of the device shown of each kind. */
  kinds: Record<string, DeviceKind>;
  devices: Record<string, Partial<Record<DeviceKind, string>>>;
}

const view = mainState<View>(() => ({ form: storedForm(), kinds: {}, devices: {} }));

/** What belongs to the shown gateway. */
export const shownLists = computed<Lists>(() => ({
  pn: shownGateway.value?.pendravel ?? [],
  dw: shownGateway.value?.dWexlet ?? [],
  ext: shownGateway.value?.ext ?? [],
}));

export function kindOf({ tType }: { tType?: number }): DeviceKind {
  if (tType === DeviceType.extender) return 'ext';
  return tType === DeviceType.dataBox || tType === DeviceType.soilSensor ? 'dw' : 'pn';
}

const allKinds: DeviceKind[] = ['pn', 'dw', 'ext'];

/** The kinds that the shown gateway has. */
export const presentKinds = computed(() => allKinds.filter((kind) => shownLists.value[kind].length));

/** The kind on screen: the one last shown at this gateway, while it has any. */
export const shownKind = computed<DeviceKind>(() => {
  const last = view.kinds[shown.gateway] ?? storedKind(shown.gateway);
  return last && presentKinds.value.includes(last) ? last : (presentKinds.value[0] ?? last ?? 'pn');
});

/** Only watering devices have a list form. Until the user chooses, several devices get name buttons. */
export const viewForm = computed<ViewForm>(() => {
  if (shownKind.value !== 'pn') return 'T';
  return view.form ?? (allKinds.some((kind) => shownLists.value[kind].length > 1) ? 'T' : 'L');
});

/** The device of each kind that stands behind its name button. */
export const shownByKind = computed(() => ({
  pn: chosenOf('pn', devicesInView.value),
  dw: chosenOf('dw', shownLists.value.dw),
  ext: chosenOf('ext', shownLists.value.ext),
}));

export function chooseKind(kind: DeviceKind): void {
  if (kind !== 'pn') view.form = 'T';
  view.kinds[shown.gateway] = kind;
  remember(kindKey(shown.gateway), kind);
}

/** Shows one device behind its name button. */
export function chooseOne(kind: DeviceKind, macaddr: string): void {
  keepChoice(kind, macaddr);
  if (kind === 'pn') letHiddenDevicesGo(macaddr);
  storeDevicePosition(kind);
}

export function toggleView(): void {
  setForm(viewForm.value === 'T' ? 'L' : 'T');
}

/** Goes back to the form chosen last. If the kind on screen has no list form, name buttons become the choice. */
export function settleViewForm(): void {
  view.form = storedForm();
  if (shownKind.value !== 'pn') setForm('T');
}

export function storeDevicePositions(): void {
  allKinds.forEach(storeDevicePosition);
}

/** Right after the start only the stored positions say which devices were on screen. */
export function restoreShownDevices(): void {
  if (Object.keys(view.devices).length) return;
  for (const kind of allKinds) {
    const device = shownLists.value[kind][Number(localStorage.getItem(positionKeys[kind]))];
    if (device) keepChoice(kind, device.macaddr);
  }
}

function keepChoice(kind: DeviceKind, macaddr: string): void {
  (view.devices[shown.gateway] ??= {})[kind] = macaddr;
}

function setForm(form: ViewForm): void {
  view.form = form;
  remember('showDevice', form);
}

function storedForm(): ViewForm | undefined {
  const stored = localStorage.getItem('showDevice');
  if (stored === null) return undefined;
  return stored === 'T' ? 'T' : 'L';
}

const kindKey = (gatewayId: string): string => `${gatewayId}showEd`;

const storedKind = (gatewayId: string): DeviceKind | undefined =>
  allKinds.find((kind) => kind === localStorage.getItem(kindKey(gatewayId)));

/** A device that is hidden or gone gives way to the first one that can be seen. */
function chosenOf<Device extends { macaddr: string }>(kind: DeviceKind, devices: Device[]): Device | undefined {
  const chosen = view.devices[shown.gateway]?.[kind];
  return devices.find(({ macaddr }) => macaddr === chosen) ?? devices[0];
}

const positionKeys: Record<DeviceKind, string> = {
  pn: 'showedPnIndex',
  dw: 'showedDwIndex',
  ext: 'showedExtIndex',
};

/** Stores the position of the shown device, by which the next start of the app finds it. */
function storeDevicePosition(kind: DeviceKind): void {
  const id = shownByKind.value[kind]?.macaddr;
  const position = shownLists.value[kind].findIndex(({ macaddr }) => macaddr === id);
  if (position >= 0) remember(positionKeys[kind], String(position));
}

// When a device is hidden, another one takes its place on screen. From then on that one counts as chosen, and stays when
// the hidden device comes back into view.
watchEffect(() => {
  const id = shownByKind.value.pn?.macaddr;
  if (id) keepChoice('pn', id);
});

// The user has turned to something else.
watch([shownPanel, () => shown.gateway, viewForm], () =>
  letHiddenDevicesGo(viewForm.value === 'T' ? shownByKind.value.pn?.macaddr : undefined),
);
