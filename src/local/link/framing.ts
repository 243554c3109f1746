/** A message as it travels: compact JSON, one byte for each character. */
export const messageBytes = (message: object): Uint8Array =>
  Uint8Array.from(JSON.stringify(message), (character) => character.charCodeAt(0) & 0xff);

/**
 * Takes bytes as the network delivers them and hands on each whole message. Nothing marks where one ends but its own
 * braces, and the network may cut one in two or join two.
 */
export function messageReader(take: (message: unknown) => void): (bytes: Uint8Array) => void {
  let message: number[] = [];
  let depth = 0;
  let isText = false;
  let isEscaped = false;

  return (bytes) => bytes.forEach(read);

  function read(byte: number): void {
    const character = String.fromCharCode(byte);
    if (!depth && character !== '{') return;
    message.push(byte);
    if (isEscaped) isEscaped = false;
    else if (character === '\\') isEscaped = isText;
    else if (character === '"') isText = !isText;
    else if (!isText && character === '{') depth++;
    else if (!isText && character === '}' && --depth === 0) finish();
  }

  function finish(): void {
    const whole = binArrayToJson(Uint8Array.from(message));
    message = [];
    if (whole) take(whole);
  }
}

/** A message from its bytes; none when they are damaged. */
export function binArrayToJson(bytes: Uint8Array): unknown {
  try {
    return JSON.parse(textOf(bytes));
  } catch {
    return undefined;
  }
}

/** Names may be in any language. Bytes that are no UTF-8 are one character each. */
function textOf(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return Array.from(bytes, (byte) => String.fromCharCode(byte)).join('');
  }
}
