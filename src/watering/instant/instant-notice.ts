import { markDone } from '@/app/screen/done-mark';
import { okPopUp, openPopUp } from '@/app/screen/pop-ups';
import { tsdP, tsdS } from '@/protocol/limits';
import type { GatewayRecord } from '@/protocol/records';
import { preferences, setPreference } from '@/services/preferences';
import { Lan } from '@/services/texts';

export type InstantAction = 'on' | 'off';

export interface InstantNoticeProps {
  text: string;
  action: InstantAction;
  close: () => void;
}

const silencer = { on: 'wOnRes', off: 'wOffRes' } as const;

/**
 * Says when a device will have received its command. If the user has turned this notice off, only screen readers say that
 * it worked: no button shows this mark.
 */
export function tellDelay(gateway: GatewayRecord | undefined, action: InstantAction): void {
  if (preferences[silencer[action]]) return markDone('instantWatering');
  const seconds = sleepTime(gateway);
  const text =
    action === 'on'
      ? Lan.wateringStart1 + seconds + Lan.wateringSecond
      : Lan.wateringOffOk1 + seconds + Lan.wateringOffOk2;
  openPopUp('instant-notice', { text, action });
}

/** Turns such a notice off, or on again. */
export const muteInstantNotice = (action: InstantAction, stop: boolean): Promise<void> =>
  setPreference(silencer[action], stop ? 'y' : '');

/** Says when a watering will end that was started with the device's own button. This notice can't be turned off. */
export const tellStopDelay = (gateway: GatewayRecord | undefined): void =>
  void okPopUp(Lan.successTile, Lan.wateringOffOk31 + sleepTime(gateway) + Lan.wateringOffOk2);

const sleepTime = (gateway: GatewayRecord | undefined): number => (gateway?.tsd === 'P' ? tsdP : tsdS);
