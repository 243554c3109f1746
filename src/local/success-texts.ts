import type { Sent } from '@/app/commands';
import { okPopUp, type PopUpText } from '@/app/pop-ups';
import type { Switchboard } from '@/app/switchboard';
import type { Answered } from '@/protocol/commands';
import type { ServerEvent, ServerEvents } from '@/protocol/events';
import { Lan } from '@/services/authentication';

type SuccessTexts = {
  [E in ServerEvent]?: (reply: ServerEvents[E], sent: Sent<Answered<E>>) => PopUpText | undefined;
};

/** What this page says when a command of this phone has succeeded, where its handler says nothing. */
const successTexts: SuccessTexts = {
  // Names and places
  'editNexoraName-res': () => Lan.gwNameOk,
  'editPendravelName-res': () => Lan.pnNameOk,
  'editPendravelLocation-res': () => Lan.pnLocOk,
};

type Step<Result> = (reply: { result?: string }, sent?: Sent) => Result;

/** The same handlers, each followed by its success text. */
export function withSuccessTexts(switchboard: Switchboard): Switchboard {
  const telling = (Object.keys(successTexts) as ServerEvent[]).map((event) => [
    event,
    thenTell(switchboard[event] as Step<void>, successTexts[event] as Step<PopUpText | undefined>),
  ]);
  return { ...switchboard, ...(Object.fromEntries(telling) as Partial<Switchboard>) };
}

const thenTell =
  (handle: Step<void>, textOf: Step<PopUpText | undefined>): Step<void> =>
  (reply, sent) => {
    handle(reply, sent);
    const text = sent && ['Succeed', 'Success'].includes(reply.result ?? '') && textOf(reply, sent);
    if (text) okPopUp(Lan.successTile, text);
  };
