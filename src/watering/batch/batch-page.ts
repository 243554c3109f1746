import { computed } from 'vue';
import { askForText } from '@/app/input/ask-for-text';
import { mainState } from '@/app/screen/main-state';
import { closePanel, openPanel } from '@/app/screen/panels';
import { closePopUps, errorPopUp, openPopUp } from '@/app/screen/pop-ups';
import { change } from '@/protocol/change';
import { deviceOf } from '@/services/account';
import { Lan } from '@/services/texts';
import { devicesForBatch } from './batch-devices';
import {
  ALL_GATEWAYS,
  batchFields,
  batchNames,
  gatewaysIn,
  savedDevices,
  withEntry,
  type BatchId,
  type BatchScope,
} from './batch-plans';
import { batchRow, RowStart, type BatchRow } from './batch-rows';
import { firstNumber } from './shared-rows';

/** The batch that is open, with what the user has changed; it is saved when it starts. */
export const batchPage = mainState(() => ({
  scope: ALL_GATEWAYS,
  number: 0,
  /** The names of all four batches. */
  names: [] as string[],
  rows: [] as BatchRow[],
}));

/** The rows of the devices that could water when the page was opened, without those that were removed since. */
export const batchRows = computed(() => batchPage.rows.filter(({ gateway, device }) => deviceOf(gateway, device)));

/** The devices that could water now. */
export const batchDevices = computed(() =>
  gatewaysIn(batchPage.scope).flatMap((gateway) => devicesForBatch(gateway).map((device) => ({ gateway, device }))),
);

/** The devices that take part in the saved batch, but have no row here: a start from the page leaves them out. */
export const leftOutOfBatch = computed(() =>
  savedDevices(batchPage).filter(({ device }) => !batchRows.value.some((row) => row.device === device.macaddr)),
);

export const firstTicked = computed(() => batchRows.value.find(({ use }) => use));

/** Opens the batch that was started last. */
export function openBatch(scope: BatchScope): void {
  change(batchPage, { scope, names: batchNames(scope) });
  showBatch(batchFields(scope)?.chainIdx ?? firstNumber(scope));
  closePopUps('more-menu');
  openPanel(panelOf(scope));
}

/** Leaves the page, unless it shows another batch by now. */
export function closeBatch({ scope, number }: BatchId): void {
  if (scope === batchPage.scope && number === batchPage.number) closePanel(panelOf(scope));
}

export const openBatchList = (): void => void openPopUp('batch-list');

/** Shows another batch. The one that is open stays as the user has changed it. */
export function chooseBatch(number: number): void {
  if (number !== batchPage.number) showBatch(number);
  closePopUps('batch-list');
}

/** Renames a batch. The server gets the new name when the batch is started the next time. */
export async function editBatchName(number: number): Promise<void> {
  const { scope, names } = batchPage;
  const typed = await askForText({
    title: Lan.editBatchNameTitle,
    label: Lan.name,
    limit: { length: BATCH_NAME_LENGTH, faultText: Lan.batchNameErr2 },
    text: names[number],
    check: (name) => (name.trim() ? undefined : Lan.batchNameErr1),
  });
  const fields = batchFields(scope);
  if (typed === undefined || !fields) return;
  names[number] = typed.trim();
  fields.chainName = withEntry(fields.chainName, number, names[number]);
}

/** Lets a device take part, or not. The first one that takes part can't start after another one. */
export function toggleRow(row: BatchRow): void {
  row.use = !row.use;
  row.isSpared = !row.use;
  if (hasPredecessor(row)) return;
  if (!row.use) {
    if (firstTicked.value?.start === RowStart.afterPrevious) firstTicked.value.start = RowStart.afterDelay;
  } else if (row.start === RowStart.afterPrevious && row !== batchRows.value[0]) {
    row.start = RowStart.atOnce;
  }
}

export function changeRowStart(row: BatchRow, start: RowStart): void {
  if (start === RowStart.afterPrevious && !hasPredecessor(row)) errorPopUp(Lan.note, Lan.invalidOperation);
  else row.start = start;
}

/** A page without rows gets them as soon as there are devices for it. */
export function fillEmptyBatch(): void {
  if (!batchRows.value.length) showBatch(batchPage.number);
}

function showBatch(number: number): void {
  change(batchPage, { number, rows: batchDevices.value.map((at) => batchRow(at, number)) });
}

const panelOf = (scope: BatchScope) => (scope === ALL_GATEWAYS ? 'batchOfAll' : 'batch');

const hasPredecessor = (row: BatchRow): boolean =>
  batchRows.value.slice(0, batchRows.value.indexOf(row)).some(({ use }) => use);

const BATCH_NAME_LENGTH = 30;
