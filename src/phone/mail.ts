import { inTime } from './in-time';
import { openApp } from './launcher';
import { isNative } from './platform';

export interface Mail {
  to: string;
  subject: string;
  body: string;
  /** A text file to attach; a browser can't send any. */
  attachment?: { name: string; text: string };
}

/**
 * For so many ms a second tap opens no second e-mail. After that it does: an iPad doesn't tell that the user has closed
 * the first one by a tap beside it.
 */
const DOUBLE_TAP = 3000;

let opening: Promise<void> | undefined;

/**
 * Opens an e-mail in the phone's mail program, where the user can change it and send it. Fails if there is no such
 * program.
 */
export function composeMail(mail: Mail): Promise<void> {
  if (opening) return opening;
  const present = compose(mail).finally(forget);
  setTimeout(forget, DOUBLE_TAP);
  return (opening = present);

  function forget(): void {
    if (opening === present) opening = undefined;
  }
}

async function compose(mail: Mail): Promise<void> {
  if (!isNative) return void (location.href = mailtoAddress(mail));
  const { EmailComposer } = await import('capacitor-email-composer');
  // The iPhone's own composer hangs or crashes without an account.
  if (!(await inTime(EmailComposer.hasAccount())).hasAccount) return openOtherProgram(mail);
  const { to, subject, body, attachment } = mail;
  const attachments = attachment && [{ type: 'base64' as const, name: attachment.name, path: encode(attachment.text) }];
  await EmailComposer.open({ to: [to], subject, body, isHtml: false, attachments });
}

/** A "mailto:" address can't carry a file, and the e-mail is useless without it. */
async function openOtherProgram(mail: Mail): Promise<void> {
  if (mail.attachment || !(await openApp(mailtoAddress(mail)))) throw new Error('No mail program');
}

function mailtoAddress({ to, subject, body }: Mail): string {
  const [address, title, text] = [to, subject, body].map(encodeURIComponent);
  return `mailto:${address}?subject=${title}&body=${text}`;
}

/** The file is handed over by its content: mail programs may not be able to read the app's files. */
const encode = (text: string): string =>
  btoa(Array.from(new TextEncoder().encode(text), (byte) => String.fromCharCode(byte)).join(''));
