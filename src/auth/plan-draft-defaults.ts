import { remember } from '@/phone/memory';

/** What the plan editors and instant watering offer before anything was chosen; after that, the last choice. */
const defaults = {
  ecoOnDuration: '1',
  ecoOnDurationSec: '0',
  ecoOffDuration: '1',
  ecoOffDurationSec: '0',
  wateringDurationC: '5',
  wateringDurationCsec: '0',
  wateringDurationT: '5',
  wateringDurationTsec: '0',
  wateringDurationOE: '5',
  wateringDurationOEsec: '0',
  wateringDurationY: '5',
  wateringDurationYsec: '0',
  wateringDurationI: '5',
  wateringDurationIsec: '0',
  wateringInterval: '2',
  OEDate: 'even',
  wateringDurationM: '5',
  selfDuration: '',
  selfDurationSec: '0',
};

/** These values need not be numbers. */
const anyText = ['OEDate', 'wateringDurationM', 'selfDurationSec'];

/** Replaces kept values that are missing or unusable by the defaults. */
export function fillInDefaults(): void {
  for (const [key, value] of Object.entries(defaults)) {
    const kept = localStorage.getItem(key);
    if (kept === null || (!anyText.includes(key) && Number.isNaN(Number(kept)))) remember(key, value);
  }
}
