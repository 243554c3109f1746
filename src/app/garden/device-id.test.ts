/*
 * Checks the shaping, reading and scanning of IDs, and also the last group, which is computed from
 * the 16 digits before it and the device's type. The sample ID's own last group is never compared
 * with a computed one.
 */
import { describe, expect, it } from 'vitest';
import { checkedTypes, checkGroupOf } from '@/protocol/check-group';
import { compactId, idInCode, macaddrOf, shapeId, wholeId } from './device-id';

const ID = '1234-5678-9ABC-DEF0-4D2E';

describe('typing an ID', () => {
  const type = (keys: string, start = '') => [...keys].reduce((text, key) => shapeId(text + key, text), start);

  // The second text brings its own hyphens. After "1234" the field already reads "1234-", so the
  // hyphen typed next changes nothing.
  it.each(['123456789abcdef04d2ee', '1234-5678-9abc-def0-4d2e'])(
    'sets capitals and hyphens, and stops at its length: %s',
    (keys) => {
      expect(type(keys)).toBe(ID);
    },
  );

  it('takes back a hyphen together with the digit before it', () => {
    // If only the hyphen went, the group would be complete again and the user could never delete
    // past it.
    expect(shapeId('ABCD', 'ABCD-')).toBe('ABC');
    expect(type('d', 'ABC')).toBe('ABCD-');
  });

  it('leaves pasted text as it is, even where a field was just emptied', () => {
    expect(shapeId('123456789abcdef04d2e', '')).toBe('123456789ABCDEF04D2E');
    expect(shapeId('ABCD', '')).toBe('ABCD');
  });
});

// The row with spaces shows that macaddrOf looks only at the digits' places and the total length,
// while compactId insists on hyphens.
it.each([
  [ID, '123456789ABCDEF04D2E', '123456789ABCDEF0'],
  ['1234-5678-9ABC-DEF0-XXXX', undefined, '123456789ABCDEF0'],
  ['123456789ABCDEF04D2E', undefined, undefined],
  ['1234-5678-9ABC-DEFG-4D2E', undefined, undefined],
  ['1234 5678 9ABC DEF0 4D2E', undefined, '123456789ABCDEF0'],
  ['', undefined, undefined],
])('the digits of "%s"', (id, compact, macaddr) => {
  expect([compactId(id), macaddrOf(id)]).toEqual([compact, macaddr]);
});

describe('the last group of an ID', () => {
  const types = [0, ...checkedTypes];
  const macaddr = '123456789ABCDEF0';

  it('tells the type of the device, whichever outlet is asked', () => {
    // A set drops duplicates, so equal sizes mean that no two types share a last group.
    expect(new Set(types.map((type) => checkGroupOf(macaddr, type))).size).toBe(types.length);
    // Type 20 gets the same group as 0, so it can't be one of the checked types: the line above
    // would fail.
    expect(checkGroupOf(macaddr, 20)).toBe(checkGroupOf(macaddr, 0));
    expect(wholeId({ macaddr: `${macaddr}_2`, tType: 27 })).toMatch(/^1234-5678-9ABC-DEF0-[0-9A-F]{4}$/);
  });

  it('finds a wrong digit, and two that were swapped', () => {
    const right = checkGroupOf(macaddr, 28);
    // Stops at 14 because each round also needs the digit that follows. All 16 digits differ, so
    // swapping two neighbours really changes the text.
    for (let place = 0; place < 15; place++) {
      const [before, one, next, after] = [
        macaddr.slice(0, place),
        macaddr[place],
        macaddr[place + 1],
        macaddr.slice(place + 2),
      ];
      expect(checkGroupOf(before + next + one + after, 28)).not.toBe(right);
      // Puts in a 7, or a 1 where the digit is 7 already, so that the digit is wrong in every
      // round.
      expect(checkGroupOf(before + (one === '7' ? '1' : '7') + next + after, 28)).not.toBe(right);
    }
  });
});

// An empty result means the right kind of code with an ID of the wrong length; undefined means
// that the beginning doesn't fit the kind.
it.each([
  ['zelvorante-gateway:1234-5678-9abc-def0-4d2e ', 'gateway', ID],
  ['zelvorante-gateway:1234-5678-9ABC-DEF0', 'gateway', ''],
  [`zelvorante-pendravel:${ID}`, 'gateway', undefined],
  [`zelvorante-pendravel:${ID}`, 'device', ID],
  [`zq:${ID}`, 'device', ID],
  [ID, 'device', undefined],
] as const)('the ID in the code "%s" for a %s', (code, kind, id) => {
  expect(idInCode(code, kind)).toBe(id);
});
