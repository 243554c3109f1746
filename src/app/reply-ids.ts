import { gateways } from '@/services/nexora';
import type { Sent } from './commands';

type Fields = Record<string, unknown>;

/** Whether an answer names another gateway, device or setting than the command was sent for. */
export function isAboutOther(message: unknown, { payload, about }: Sent): boolean {
  if (typeof message !== 'object' || !message) return false;
  const answer = message as Fields;
  const sent = (typeof payload === 'object' ? payload : {}) as Fields;
  // The same event follows some settings, too: what confirms a pause carries its ID.
  if (sent.mqId !== undefined && answer.result === 'Succeed') return answer.mqId !== sent.mqId;
  const gateway = firstText(answer, 'gMacaddr', 'gMacAddr', 'gId');
  // A device that has just been added comes as a whole.
  const device = firstText(answer, 'tMacaddr', 'tId') ?? firstText((answer.pendravel ?? {}) as Fields, 'macaddr');
  const sentGateway = firstText(sent, 'gMacaddr', 'gId', '_id');
  const sentDevice = firstText(sent, 'tMacaddr', 'tId') ?? (about.length > ID_LENGTH ? about : undefined);
  return (
    differ(gateway, sentGateway, sameGateway) ||
    differ(device, sentDevice, sameDevice) ||
    namesOthers(answer.tId, sent.tId) ||
    // Some answers name a device only by its places in the lists.
    places.some((name) => differ(placeIn(answer[name]), placeIn(sent[name]), (a, b) => a === b)) ||
    differ(settingIn(answer), settingIn(sent), (a, b) => a === b)
  );
}

const ID_LENGTH = 16;
const places = ['gIndex', 'tIndex', 'sourceGindex', 'sourceTindex', 'targetGindex', 'targetTindex'];

function firstText(fields: Fields, ...names: string[]): string | undefined {
  return names.map((name) => fields[name]).find((value): value is string => typeof value === 'string' && value !== '');
}

/** A history is asked for, and comes, for a list of devices. */
const namesOthers = (ids: unknown, asked: unknown): boolean =>
  Array.isArray(ids) && Array.isArray(asked) && !ids.every((id) => asked.includes(id));

const placeIn = (index: unknown): string | undefined =>
  typeof index === 'number' || typeof index === 'string' ? String(index) : undefined;

const settingIn = (fields: Fields): string | undefined => firstText(fields, 'item', 'field', 'flag', 'alarm');

const differ = (a: string | undefined, b: string | undefined, same: (a: string, b: string) => boolean): boolean =>
  a !== undefined && b !== undefined && !same(a, b);

/** A gateway travels under its address or under the server's key. */
const sameGateway = (a: string, b: string): boolean => addressOf(a) === addressOf(b);

const addressOf = (id: string): string =>
  (gateways.value.find((gateway) => gateway._id === id)?.macaddr ?? id).slice(0, ID_LENGTH);

/** Some messages name the device, some its outlet; check digits may follow the ID. */
function sameDevice(a: string, b: string): boolean {
  if (a.slice(0, ID_LENGTH) !== b.slice(0, ID_LENGTH)) return false;
  const outlets = [outletOf(a), outletOf(b)];
  return outlets.includes('') || outlets[0] === outlets[1];
}

const outletOf = (id: string): string => /_(\d)$/.exec(id)?.[1] ?? '';
