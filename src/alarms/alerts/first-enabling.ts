import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { mainState } from '@/app/screen/main-state';
import { ask, errorPopUp, joinText, notice, okPopUp, type PopUp } from '@/app/screen/pop-ups';
import { remember } from '@/phone/memory';
import { valveController } from '@/protocol/device-types';
import type { ServerEvents } from '@/protocol/events';
import type { EndDeviceRecord } from '@/protocol/records';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';

const confirmed = mainState(() => ({ installation: false }));

/**
 * Whether an alert may be turned on. Before that, the user reads what alerts are, once on each phone, and accepts the
 * disclaimer, once for each account.
 */
export async function askForConsent(device: EndDeviceRecord): Promise<boolean> {
  return (await explainOnce(device)) && (await askForAcceptance()) && (await askIfInstalled(device));
}

/** Tells which faults are noticed, and who hears of them. */
export function explainAlerts({ tType = 0 }: EndDeviceRecord, understood = Lan.close): PopUp {
  const faults = [Lan.fac3, Lan.fac4, Lan.fac5, Lan.fac9, Lan.fac10];
  if (!valveController.has(tType)) faults.unshift(Lan.fac2);
  const list = faults.map((fault) => `<li><b>${fault}</b></li>`).join('');
  const text = joinText(
    `<p>${Lan.fac1}</p><ul>${list}</ul><p>${Lan.fac6}</p><p>${Lan.fac7}</p><p><b>${Lan.fac8}</b></p>`,
  );
  return notice({ title: Lan.fat, text, tone: 'plain', buttons: [{ text: understood, result: true }] });
}

export const showDisclaimer = (): PopUp => okPopUp(Lan.disclaimer, Lan.discc);

async function explainOnce(device: EndDeviceRecord): Promise<boolean> {
  if (localStorage.getItem('alarmIndication') !== null) return true;
  remember('alarmIndication', 'true');
  return (await explainAlerts(device, Lan.gotIt).closed) === true;
}

/** Only the owner has to accept: an invitee's session lacks this value. */
async function askForAcceptance(): Promise<boolean> {
  if (session.get('pn5of') !== 'false') return true;
  return (await ask(Lan.disclaimer, Lan.discc, Lan.accept, Lan.decline)) && acceptDisclaimer();
}

/** Asks whether the device hangs on its tap. Before that it would report a fall at once. */
async function askIfInstalled({ tType = 0 }: EndDeviceRecord): Promise<boolean> {
  if (confirmed.installation || valveController.has(tType)) return true;
  return (confirmed.installation = await ask(Lan.eatitle, Lan.alarmPre, Lan.enable, Lan.cancel));
}

let settle: (accepted: boolean) => void = () => {};

function acceptDisclaimer(): Promise<boolean> {
  return new Promise((resolve) => {
    settle = resolve;
    sendSocketCmd('changePn5Of', { userId: session.get('ownerId') }, { whenTimedOut: () => resolve(false) });
  });
}

export function onChangePn5OfRes({ result, info }: ServerEvents['changePn5Of-res'], sent?: Sent<'changePn5Of'>): void {
  if (!sent) return;
  const isAccepted = result === 'Succeed';
  if (isAccepted) session.set('pn5of', true);
  else errorPopUp(Lan.errorTitle, info || Lan.ofailtry);
  settle(isAccepted);
}
