import { findDevice, findGateway } from '../find.ts';
import { toAll } from '../server/phones.ts';
import { Refusal, type Answers } from './answer.ts';

/** What users call their gateways and devices, and where these stand. */
export const names = {
  editNexoraName({ gMacaddr, name }, who) {
    findGateway(who, { gMacaddr }).name = given(name);
    toAll(who, 'editNexoraName-res', { result: 'Succeed', gMacaddr, name });
  },

  editPendravelName({ gMacaddr, tMacaddr, device: list, name, gIndex }, who) {
    const record = findGateway(who, { gMacaddr })[list]?.find(({ macaddr }) => macaddr === tMacaddr);
    if (!record) throw new Refusal('tNotMatch');
    record.name = given(name);
    toAll(who, 'editPendravelName-res', { result: 'Succeed', gMacaddr, tMacaddr, device: list, name, gIndex });
  },

  editPendravelLocation({ gMacaddr, tMacaddr, location }, who) {
    findDevice(who, { gMacaddr, tMacaddr }).device.location = given(location);
    toAll(who, 'editPendravelLocation-res', { result: 'Succeed', gMacaddr, tMacaddr, location });
  },
} satisfies Answers;

function given(text: string): string {
  if (!text.trim()) throw new Refusal('invalid', 'A text is needed.');
  return text;
}
