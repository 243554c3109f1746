import { computed, ref } from 'vue';
import { mainState } from './main-state';

/** The panels of the main screen; it shows one at a time. */
export type Panel =
  | 'deviceList' | 'device' | 'gateway' | 'notification' | 'option' | 'invite' | 'editInvitee'
  | 'sevenDayEditor' | 'calendarEditor' | 'oddEvenEditor' | 'intervalEditor' | 'monthEditor'
  | 'addDevice' | 'addGateway' | 'deviceOrder' | 'gatewayOrder' | 'topology' | 'channel'
  | 'batch' | 'batchOfAll' | 'overview' | 'wateringHistory' | 'flowThreshold' | 'advancedFlow'
  | 'adjustSevenDayDuration' | 'adjustCalendarDuration' | 'adjustOddEvenDuration' | 'adjustIntervalDuration'
  | 'adjustMonthDuration'; // prettier-ignore

/** One step on the way from the device list to the panel shown. */
export interface NavStep {
  from: Panel;
  to: Panel;
}

const state = mainState(() => ({ steps: [] as NavStep[], first: undefined as Panel | undefined }));

/** The panel on screen; `undefined` before the first device list has come. */
export const shownPanel = computed<Panel | undefined>(() => state.steps.at(-1)?.to ?? state.first);

/** The steps from the device list to here, newest last. */
export const panelSteps = computed<readonly NavStep[]>(() => state.steps);

/** The panel on screen and those that it covers, the device list first. */
export const openPanels = computed<ReadonlySet<Panel>>(
  () => new Set([...(state.first ? [state.first] : []), ...state.steps.map(({ to }) => to)]),
);

/** The panel on screen scrolls to its top whenever this counts up. */
export const timesSentToTop = ref(0);

export const scrollToTop = (): void => void timesSentToTop.value++;

/** Shows a panel and remembers the way back. */
export function openPanel(to: Panel): void {
  const from = shownPanel.value ?? 'deviceList';
  if (from !== to) state.steps.push({ from, to });
}

/** Shows the device list, and forgets the way that led elsewhere. */
export function showDeviceList(): void {
  state.first = 'deviceList';
  state.steps = [];
}

type Side = 'left' | 'right';

/** The panels that a finger can swipe away, and to which side. */
const swipes: Partial<Record<Panel, readonly Side[]>> = {
  option: ['left', 'right'],
  wateringHistory: ['left', 'right'],
  gateway: ['right'],
  device: ['right'],
  sevenDayEditor: ['right'],
  calendarEditor: ['right'],
  oddEvenEditor: ['right'],
  intervalEditor: ['right'],
  monthEditor: ['right'],
};

/** What a panel still has to do when it is left, such as dropping a draft; false keeps it open. */
export const leaving: Partial<Record<Panel, () => boolean | void>> = {};

/** One step back, for the header's arrow, a swipe and the phone's button alike; false when there is none. */
export function goBack(): boolean {
  const step = state.steps.at(-1);
  if (!step) return false;
  if (leaving[step.to]?.() !== false) closePanel(step.to);
  return true;
}

/** Goes back if the panel can be swiped away to this side; each panel has an arrow as well. */
export function swipeBack(side: Side): void {
  if (shownPanel.value && swipes[shownPanel.value]?.includes(side)) goBack();
}

/** Leaves a panel, if it is the one on screen, without asking it. */
export function closePanel(panel: Panel): void {
  if (shownPanel.value === panel) state.steps.pop();
}
