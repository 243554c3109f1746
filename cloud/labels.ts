import { checkGroupStart, commonCheckGroupStart, DeviceType } from '../src/protocol/device-types.ts';

// What is printed on the labels of gateways and devices: the last of five groups checks the others and tells the type.

const GATEWAY_START = 0x4477;

/** New in their boxes: IDs that nobody has registered yet. */
export const newInBox = {
  gateway: label('B7A41C09D2E60001', GATEWAY_START),
  'second gateway': label('B7A41C09D2E60002', GATEWAY_START),
  'tap timer': labelOf('5C20F1A37B940001', DeviceType.flowTapTimer2N32),
  'twin tap timer': labelOf('5C20F1A37B940002', DeviceType.twinTapTimerN32),
  'valve controller with 4 zones': labelOf('5C20F1A37B940003', DeviceType.valveController4N32),
  'valve controller with 2 zones': labelOf('5C20F1A37B940004', DeviceType.valveController2N32),
  extender: labelOf('5C20F1A37B940005', DeviceType.extender),
};

/** What an ID of 20 digits belongs to; nothing when a digit is wrong. */
export function kindOf(id: string): DeviceType | 'gateway' | undefined {
  if (checkGroup(id, GATEWAY_START) === id.slice(16)) return 'gateway';
  const types = [DeviceType.tapTimer, ...Object.keys(checkGroupStart).map(Number)] as DeviceType[];
  return types.find((type) => checkGroup(id, startOf(type)) === id.slice(16));
}

function labelOf(id: string, type: DeviceType): string {
  return label(id, startOf(type));
}

function label(id: string, start: number): string {
  return (id + checkGroup(id, start)).match(/.{4}/g)!.join('-');
}

function startOf(type: DeviceType): number {
  return checkGroupStart[type] ?? commonCheckGroupStart;
}

/** The same sum as the app's: it shows whole IDs of devices whose last group nobody keeps. */
function checkGroup(id: string, start: number): string {
  const sum = [...id.slice(0, 16)].reduce((value, digit) => (value * 31 + parseInt(digit, 16)) & 0xffff, start);
  return sum.toString(16).toUpperCase().padStart(4, '0');
}
