import { wateringTypeOf } from '@/app/garden/capabilities';
import { mainState } from '@/app/screen/main-state';
import { isInstantOn } from '@/devices/list/work-mode';
import { takesSeconds } from '@/plans/checks/limits';
import { ecoSettings, type EcoSettings } from '@/plans/editor/eco-settings';
import { splitDuration, type TypedTime } from '@/plans/rules/durations';
import { change } from '@/protocol/change';
import type { EndDeviceRecord, GatewayRecord, InstantRun, WateringType } from '@/protocol/records';
import { rememberedDuration, SELF_DEFINED } from './remembered-duration';

/** What the user sets before water runs. */
interface InstantDraft {
  deviceId: string;
  /** "v" when the device can also water by volume. */
  volFlag: WateringType;
  wType: WateringType;
  /** One of `durationPresets`. */
  duration: string;
  /** What the user has typed; it counts if `duration` is `SELF_DEFINED`. */
  ownTime: TypedTime;
  eco: EcoSettings;
  volExp: number | null;
  fsDur: number | null;
  /** Several runs, from 2 to 6. */
  multi: boolean;
  multiInst: RunEntry[];
  /** What is wrong with the runs. */
  error: string;
}

/** One of several runs, and the pause after it, in minutes. */
export interface RunEntry {
  name: string;
  dur: number | null;
  off: number | null;
}

export const FEWEST_RUNS = 2;
export const MOST_RUNS = 6;

export const instantDraft = mainState((): InstantDraft => ({
  deviceId: '',
  volFlag: 'd',
  wType: 'd',
  duration: '',
  ownTime: { minutes: null },
  eco: { status: false, on: { minutes: null }, off: { minutes: null } },
  volExp: null,
  fsDur: null,
  multi: false,
  multiInst: [],
  error: '',
}));

const shortList = ['1', '5', '10', '15', '20', '25', '30', '45', '60'];
const longList = ['0.05', '0.15', '0.3', '1', '5', '10', '15', '20', SELF_DEFINED]
  .concat(['25', '30', '45', '60', '90', '120', '180', '240']); // prettier-ignore

/** Durations to choose from, as minutes + seconds / 100. The entry for an own one is repeated, to be always near. */
export const durationPresets = (device: EndDeviceRecord): string[] => [
  SELF_DEFINED,
  ...(takesSeconds(device) ? longList : shortList),
  SELF_DEFINED,
];

/** Fills the dialog with the last instant watering of the device. */
export function fillInstantDraft(gateway: GatewayRecord, device: EndDeviceRecord): void {
  const [instant] = device.manualMode ?? [];
  const volFlag = wateringTypeOf(device, gateway.gVer);
  change(instantDraft, {
    deviceId: device.macaddr,
    volFlag,
    wType: volFlag === 'v' && instant?.wType === 'v' ? 'v' : 'd',
    ...lastDuration(device),
    // A device without a record is offered the minutes of the last eco watering, but not its seconds.
    eco: ecoSettings(device, instant ?? {}),
    // A device without a record takes over the volume that was last typed.
    ...(instant && { volExp: instant.volExp ?? null, fsDur: instant.fsDur ?? null }),
    multi: !!instant?.multi,
    multiInst: lastRuns(device.multiInst),
    error: '',
  });
  if (isInstantOn(device) && instantDraft.wType === 'd') showRunning(instant.duration);
}

export function addRun(): void {
  if (instantDraft.multiInst.length < MOST_RUNS) instantDraft.multiInst.push(emptyRun());
}

/** Removes the last run; nothing follows the new last one, so its pause goes too. */
export function removeLastRun(): void {
  const runs = instantDraft.multiInst;
  if (runs.length <= FEWEST_RUNS) return;
  runs.pop();
  runs.at(-1)!.off = null;
}

function lastDuration(device: EndDeviceRecord): Pick<InstantDraft, 'duration' | 'ownTime'> {
  const { preset, minutes, seconds } = rememberedDuration(device.macaddr);
  return {
    duration: durationPresets(device).includes(preset) ? preset : '5',
    ownTime: takesSeconds(device) ? { minutes, seconds } : { minutes },
  };
}

const runningPresets = [...shortList, '0.05', '0.15', '0.3'];

function showRunning(duration: number): void {
  const isPreset = runningPresets.includes(String(duration));
  instantDraft.duration = isPreset ? String(duration) : SELF_DEFINED;
  if (isPreset) return;
  const { minutes, seconds } = splitDuration(duration);
  instantDraft.ownTime = instantDraft.ownTime.seconds === undefined ? { minutes } : { minutes, seconds };
}

const emptyRun = (): RunEntry => ({ name: '', dur: null, off: null });

const lastRuns = (runs: InstantRun[] = []): RunEntry[] =>
  runs.length
    ? runs.map(({ name = '', dur, off }) => ({ name, dur, off: off || null }))
    : Array.from({ length: FEWEST_RUNS }, emptyRun);
