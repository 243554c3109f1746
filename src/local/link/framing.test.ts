import { expect, it } from 'vitest';
import { messageReader } from './framing';

const bytes = (text: string) => new TextEncoder().encode(text);
const first = '{"head":"a","body":{"name":"Gärten } \\" {"}}';
const second = '{"head":"b"}';

it.each([
  ['cut in two within a letter', [bytes(first).slice(0, 30), bytes(first).slice(30)], [first]],
  ['one byte at a time', [...bytes(first)].map((byte) => Uint8Array.of(byte)), [first]],
  ['joined', [bytes(first + second)], [first, second]],
  ['after something damaged', [bytes(`\r\n}{"head":}${second}`)], [second]],
  ['with a name in one byte a letter', [Uint8Array.from('{"a":"ä"}', (c) => c.charCodeAt(0))], ['{"a":"ä"}']],
])('messages arrive whole: %s', (_, chunks, messages) => {
  const taken: unknown[] = [];
  chunks.forEach(messageReader((message) => taken.push(message)));
  expect(taken).toEqual(messages.map((message) => JSON.parse(message) as unknown));
});
