import { errorPopUp } from '@/app/pop-ups';
import { batteryLevels } from '@/devices/battery';
import { ADAYMINUTES } from '@/protocol/limits';
import type { EndDeviceRecord } from '@/protocol/records';
import { Lan } from '@/services/authentication';
import { systemParameters } from '@/services/nexora';
import { partsOf } from '@/services/wall-time';
import { SELF_DEFINED } from '@/watering/remembered-duration';
import { localDevice, localTime } from './gateway';
import { withSoundPulses } from './plan-encoding';
import type { LocalEco } from './plan-records';
import { sendPlan } from './send-plan';

/** What the user has set for an instant watering. */
export interface InstantChoice extends LocalEco {
  /** On, or off. */
  action: boolean;
  /** Minutes of a preset, or "Self-defined" for those typed. */
  duration: string | number;
  selfDuration: string | number | null;
}

type Refusal = [title: string, text: string];

/** Starts or stops watering at once; true when the gateway has taken it and the user has read so. */
export async function activateManualMode(device: string, choice: InstantChoice): Promise<boolean> {
  const pn = localDevice(device);
  if (!pn) return false;
  const { action, eco, ecoOn, ecoOff } = withSoundPulses(choice);
  const duration = action ? minutesOf(choice) : 0;
  const refusal = action && (refusedStart(pn, choice, duration) ?? refusedPulses(duration, { eco, ecoOn, ecoOff }));
  if (refusal) {
    errorPopUp(...refusal);
    return false;
  }
  const { Y, X, Z, H, M } = partsOf(localTime());
  return sendPlan(device, 'M', { action, duration, Y, X, Z, H, M, eco, ecoOn, ecoOff });
}

const isOwn = ({ duration }: InstantChoice): boolean => duration === SELF_DEFINED;

const minutesOf = (choice: InstantChoice): number =>
  Number.parseInt(String(isOwn(choice) ? choice.selfDuration : choice.duration), 10);

/** A sound duration is remembered for the next time, also when the pulses are then refused. */
function refusedStart(pn: EndDeviceRecord, choice: InstantChoice, duration: number): Refusal | undefined {
  if (pn.battery < batteryLevels(pn).lowest) return [Lan.note, Lan.replaceBtty];
  if (Number.isNaN(duration)) return [Lan.invalidDur, Lan.invalidDur1];
  if (duration > ADAYMINUTES) return [Lan.invalidDur, Lan.invalidDur2];
  if (duration < 1) return [Lan.invalidDur, Lan.invalidDur3];
  localStorage.setItem('wateringDurationM', String(choice.duration));
  if (isOwn(choice)) localStorage.setItem('selfDuration', String(duration));
}

function refusedPulses(duration: number, { eco, ecoOn = 1, ecoOff = 1 }: LocalEco): Refusal | undefined {
  if (!eco) return undefined;
  const count = Math.ceil(duration / ecoOn);
  if (ecoOn > duration) return [Lan.invalidEco, Lan.invalidEco1];
  if (duration + (count - 1) * ecoOff > ADAYMINUTES) return [Lan.invalidDurEco, Lan.totalEcoErr];
  if (count >= systemParameters.value.mSlotCnt) return [Lan.invalidDurEco, `${Lan.totalSlotErr} ${Lan.totalSlotErr1}`];
  localStorage.setItem('ecoOnDuration', String(ecoOn));
  localStorage.setItem('ecoOffDuration', String(ecoOff));
}
