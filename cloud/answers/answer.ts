import type { Command, Commands } from '../../src/protocol/commands.ts';
import type { HttpPosts } from '../../src/protocol/http.ts';
import type { EndDeviceRecord, GatewayRecord } from '../../src/protocol/records.ts';
import type { Caller } from '../server/phones.ts';
import type { Session } from '../server/sessions.ts';

/** What the cloud does on each command. */
export type Answers = { [C in Command]?: (payload: Commands[C], who: Caller) => void };

/** What the cloud replies on each path. Without a valid token there is no session. */
export type HttpAnswers = {
  [Path in keyof HttpPosts]?: (body: HttpPosts[Path]['body'], session?: Session) => HttpPosts[Path]['reply'];
};

/** An answer throws this to refuse a command: the phone that asked gets it as the command's reply. */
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

/** The fields of a reply that a command for a device has succeeded. */
export const done = ({ gateway, device }: { gateway: GatewayRecord; device: EndDeviceRecord }) => ({
  result: 'Succeed',
  gMacaddr: gateway.macaddr,
  tMacaddr: device.macaddr,
});

/** The word for a success: a gateway that is offline takes over the change when it comes back. */
export const resultAt = ({ status }: GatewayRecord): string =>
  status === 'Not connected' ? 'SucceedOffline' : 'Succeed';

/** An answer throws this to refuse a request: the phone gets it as a failure with this message. */
export class HttpRefusal extends Error {
  constructor(
    message: string,
    readonly status = 400,
  ) {
    super(message);
  }
}
