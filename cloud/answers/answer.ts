import type { Command, Commands } from '../../src/protocol/commands.ts';
import type { HttpPosts } from '../../src/protocol/http.ts';
import type { EndDeviceRecord, GatewayRecord } from '../../src/protocol/records.ts';
import type { Caller } from '../server/phones.ts';
import type { Session } from '../server/sessions.ts';

/** What the cloud does on each command. */
export type Answers = { [C in Command]?: (payload: Commands[C], who: Caller) => void };

/** What it replies on each path; without a valid token there is no session. */
export type HttpAnswers = {
  [Path in keyof HttpPosts]?: (body: HttpPosts[Path]['body'], session?: Session) => HttpPosts[Path]['reply'];
};

/** Thrown by an answer, it reaches the asker as the command's reply with this word. */
export class Refusal extends Error {
  constructor(
    readonly result: string,
    errMsg = '',
  ) {
    super(errMsg);
  }
}

/** Refuses a command whose values are not possible. */
export function need(isSound: boolean): void {
  if (!isSound) throw new Refusal('invalid', 'These settings are not possible.');
}

/** The success of a command for a device. */
export const done = ({ gateway, device }: { gateway: GatewayRecord; device: EndDeviceRecord }) => ({
  result: 'Succeed',
  gMacaddr: gateway.macaddr,
  tMacaddr: device.macaddr,
});

/** A gateway that is offline takes the change when it comes back. */
export const resultAt = ({ status }: GatewayRecord): string =>
  status === 'Not connected' ? 'SucceedOffline' : 'Succeed';

/** Thrown by an answer to a request, it reaches the phone as a failure with this message. */
export class HttpRefusal extends Error {
  constructor(
    message: string,
    readonly status = 400,
  ) {
    super(message);
  }
}
