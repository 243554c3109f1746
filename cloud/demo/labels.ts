import { checkedTypes, checkGroupOf } from '../../src/protocol/check-group.ts';
import { DeviceType } from '../../src/protocol/device-types.ts';
import { ID_DIGITS } from '../../src/protocol/ids.ts';

// What is printed on the labels of gateways and devices: the last of five groups checks the others and tells the type.

type Kind = DeviceType | 'gateway';

/** New in their boxes: IDs that nobody has registered yet. */
export const newInBox = {
  gateway: labelOf('B7A41C09D2E60001', 'gateway'),
  'second gateway': labelOf('B7A41C09D2E60002', 'gateway'),
  'tap timer': labelOf('5C20F1A37B940001', DeviceType.flowTapTimer2N32),
  'twin tap timer': labelOf('5C20F1A37B940002', DeviceType.twinTapTimerN32),
  'valve controller with 4 zones': labelOf('5C20F1A37B940003', DeviceType.valveController4N32),
  'valve controller with 2 zones': labelOf('5C20F1A37B940004', DeviceType.valveController2N32),
  extender: labelOf('5C20F1A37B940005', DeviceType.extender),
};

/** The kind of thing that has this ID of 20 digits; undefined if a digit is wrong. */
export function kindOf(id: string): Kind | undefined {
  const kinds = ['gateway', DeviceType.tapTimer, ...checkedTypes] as Kind[];
  return kinds.find((kind) => checkGroupOf(id, kind) === id.slice(ID_DIGITS));
}

function labelOf(id: string, kind: Kind): string {
  return (id + checkGroupOf(id, kind)).match(/.{4}/g)!.join('-');
}
