import { isNative } from './platform';

export interface Mail {
  to: string;
  subject: string;
  body: string;
  /** A text file that goes with it; a browser can't send any. */
  attachment?: { name: string; text: string };
}

/** Opens the phone's mail program with a letter that the user may still change, and sends. */
export async function composeMail({ to, subject, body, attachment }: Mail): Promise<void> {
  if (!isNative) {
    const [address, title, text] = [to, subject, body].map(encodeURIComponent);
    location.href = `mailto:${address}?subject=${title}&body=${text}`;
    return;
  }
  const { EmailComposer } = await import('capacitor-email-composer');
  const attachments = attachment && [{ type: 'base64' as const, name: attachment.name, path: encode(attachment.text) }];
  await EmailComposer.open({ to: [to], subject, body, isHtml: false, attachments });
}

/** The file travels by its content: mail programs may not read where the app keeps files. */
const encode = (text: string): string =>
  btoa(Array.from(new TextEncoder().encode(text), (byte) => String.fromCharCode(byte)).join(''));
