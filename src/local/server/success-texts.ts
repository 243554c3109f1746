import { isSensorSet } from '@/alarms/alerts/alert-switches';
import type { Sent } from '@/app/link/commands';
import { wrapHandlers, type Switchboard } from '@/app/link/switchboard';
import { okPopUp, type PopUpText } from '@/app/screen/pop-ups';
import { inForceText, withFirstHint } from '@/local/plans/plan-texts';
import { isOfSeries } from '@/local/plans/suspend-answers';
import { planAt } from '@/plans/rules/slot-lists';
import type { Answered } from '@/protocol/commands';
import type { PlanMode } from '@/protocol/device-types';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import type { DeviceReply, Reply } from '@/protocol/messages';
import { deviceOf } from '@/services/account';
import { Lan, words } from '@/services/texts';

type SuccessTexts = {
  [E in ServerEvent]?: (reply: ServerEvents[E], sent: Sent<Answered<E>>) => PopUpText | undefined;
};

/** What this page says when a command of this phone has succeeded, where its handler says nothing. */
const successTexts: SuccessTexts = {
  // Names and places
  'editNexoraName-res': () => Lan.gwNameOk,
  'editPendravelName-res': () => Lan.pnNameOk,
  'editPendravelLocation-res': () => Lan.pnLocOk,
  'changeEmail-res': () => words.emailChaOk,

  // Alerts
  accFnStatus: (report, sent) => (isSensorSet(report, sent) ? Lan.osucceed : undefined),
  'changeSubAlarm-res': () => Lan.osucceed,
  'dischargeAlarm-res': () => Lan.dismissAlert,
  'dischargePipeCheckAlarm-res': () => Lan.dismissAlert,
  'saveAlarmEmail-res': () => Lan.alertEmailOk,

  // What water costs
  'editWf-res': () => Lan.wpu,
  'editWd-res': () => words.wdi,

  // Plans
  'activateDelayMode-res': activated('D'),
  'activateTimerMode-res': activated('T'),
  'activateOddEvenMode-res': activated('O'),
  'activateMonthMode-res': activated('Y'),
  'deleteActivatedTimer-res': () => words.delTimerOk,
};

type TextOf = (reply: Reply, sent: Sent) => PopUpText | undefined;

/** A switchboard whose handlers are each followed by the success text of their event. */
export const withSuccessTexts = (switchboard: Switchboard): Switchboard =>
  wrapHandlers<Reply>(switchboard, Object.keys(successTexts) as ServerEvent[], (handle, event) => (reply, sent) => {
    handle(reply, sent);
    const text = sent && maySucceed(event, reply) && (successTexts[event] as TextOf)(reply, sent);
    if (text) okPopUp(Lan.successTile, text);
  });

/** The text after an activation; none if it is one of a series that resumes all devices. */
function activated(mode: PlanMode) {
  return ({ gMacaddr, tMacaddr }: DeviceReply, sent: Sent): string | undefined => {
    const device = deviceOf(gMacaddr, tMacaddr);
    const plan = device && planAt(device, mode, mode === 'T' ? device.timerIndex : 0);
    return plan && !isOfSeries(sent) ? withFirstHint(inForceText(mode, plan)) : undefined;
  };
}

/** A device's own report has no result: its row in `successTexts` decides. */
const maySucceed = (event: ServerEvent, { result }: Reply): boolean =>
  !event.endsWith('-res') || result === 'Succeed' || result === 'Success';
