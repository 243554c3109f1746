/*
 * Checks how an ID is shaped while it is typed, how its digits are read, and how it is taken out
 * of a QR code.
 */
import { describe, expect, it } from 'vitest';
import { compactId, idInCode, macaddrOf, shapeId } from './device-id';

const ID = '1234-5678-9ABC-DEF0-4D2E';

describe('typing an ID', () => {
  // Feeds the keys in one by one, each time with the text before the key, because shapeId judges
  // an edit by comparing the two.
  const type = (keys: string, start = '') => [...keys].reduce((text, key) => shapeId(text + key, text), start);

  it('sets capitals and hyphens, and stops at its length', () => {
    // Of the 21 digits typed, 20 fit; with four hyphens they fill the 24 characters, and the last
    // is dropped.
    expect(type('123456789abcdef04d2ee')).toBe(ID);
  });

  it('takes back a hyphen together with the digit before it', () => {
    expect(shapeId('ABCD', 'ABCD-')).toBe('ABC');
    expect(type('d', 'ABC')).toBe('ABCD-');
  });

  it('leaves pasted text as it is, even where a field was just emptied', () => {
    expect(shapeId('123456789abcdef04d2e', '')).toBe('123456789ABCDEF04D2E');
    // Four characters arriving at once count as pasted, so the complete group gets no hyphen.
    expect(shapeId('ABCD', '')).toBe('ABCD');
  });
});

// Each row has the text, then what compactId and macaddrOf make of it.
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
