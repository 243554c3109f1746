import { isNative } from './platform';

export interface Mail {
  to: string;
  subject: string;
  body: string;
}

/** Opens the phone's mail program with a letter that the user may still change, and sends. */
export async function composeMail({ to, subject, body }: Mail): Promise<void> {
  if (!isNative) {
    const [address, title, text] = [to, subject, body].map(encodeURIComponent);
    location.href = `mailto:${address}?subject=${title}&body=${text}`;
    return;
  }
  const { EmailComposer } = await import('capacitor-email-composer');
  await EmailComposer.open({ to: [to], subject, body, isHtml: false });
}
