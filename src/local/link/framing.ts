/** A message as it travels: compact JSON, one byte for each character. */
export const messageBytes = (message: object): Uint8Array =>
  Uint8Array.from(JSON.stringify(message), (character) => character.charCodeAt(0) & 0xff);

/**
 * Takes bytes as the network delivers them and hands on each whole message. The network may cut a message in two or
 * join two of them, and only the braces tell where one ends.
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
    const whole = decodedMessage(Uint8Array.from(message));
    message = [];
    if (whole) take(whole);
  }
}

/** The message that these bytes hold, or undefined if they are damaged. */
export function decodedMessage(bytes: Uint8Array): unknown {
  try {
    return JSON.parse(textOf(bytes));
  } catch {
    return undefined;
  }
}

/** Reads UTF-8, as names may be in any language. If the bytes are something else, each is one character. */
function textOf(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return Array.from(bytes, (byte) => String.fromCharCode(byte)).join('');
  }
}
