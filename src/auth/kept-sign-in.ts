import { forgetPassword, keepPassword, readPassword } from '@/phone/credentials';
import { readSetting, writeSetting } from '@/phone/files';

/** The sign-in that the phone keeps for the next start. */
export interface KeptSignIn {
  username: string;
  invitee: boolean;
  /** Out of the phone's secure store, for the sign-in alone. */
  password: string;
}

/** None as long as nothing was kept, or after a sign-out that forgot the password. */
export async function readKeptSignIn(): Promise<KeptSignIn | undefined> {
  const file = parse(await readSetting('credentials').catch(() => undefined));
  if (!file) return undefined;
  const password = file.password ? await takeOverPassword(file) : await readPassword().catch(() => undefined);
  return file.username && password ? { ...file, password } : undefined;
}

let last: Promise<unknown> = Promise.resolve();

/** One change after the other: else a new name could bring back a password that a sign-out has just forgotten. */
function inTurn(change: () => Promise<void>): Promise<void> {
  const turn = last.then(change);
  last = turn.catch(() => {});
  return turn;
}

export const keepSignIn = (who: KeptSignIn): Promise<void> => inTurn(() => keep(who));

/** The next start signs in with the user's new name or address, if it was the old one that the phone keeps. */
export const renameKeptSignIn = (from: string, to: string): Promise<void> =>
  inTurn(async () => {
    const kept = await readKeptSignIn();
    if (kept?.username.toLowerCase() === from.toLowerCase()) await keep({ ...kept, username: to });
  });

/** The next start signs in with the new password, if the phone keeps one. */
export const replaceKeptPassword = (password: string): Promise<void> =>
  inTurn(async () => {
    const kept = await readKeptSignIn();
    if (kept) await keep({ ...kept, password });
  });

/** The next start asks for the password. Fails when the phone doesn't let go of it. */
export const forgetKeptPassword = (who: Omit<KeptSignIn, 'password'>): Promise<void> => inTurn(() => forget(who));

/**
 * A password never stands beside another user's name, though the phone may have no room for the new one, and the app may
 * be closed between any two steps.
 */
async function keep({ password, ...who }: KeptSignIn): Promise<void> {
  // A file that can't be read may hold any name, and is written anew.
  const isNamed = async () => (await readSetting('credentials').catch(() => undefined)) === nameFile(who);
  try {
    if (!(await isNamed())) await forget(who);
    if ((await isNamed()) && !(await keepPassword(password))) await forgetPassword();
  } catch {
    // The next start asks.
  }
}

async function forget(who: Omit<KeptSignIn, 'password'>): Promise<void> {
  await forgetPassword();
  await writeSetting('credentials', nameFile(who));
  // A file of an earlier version that could not be rewritten.
  if (parse(await readSetting('credentials'))?.password) throw new Error('The password stays in its file');
}

/** A file of an earlier version still holds the password: it is rewritten once the secure store has taken that. */
async function takeOverPassword({ password, ...who }: KeptSignIn): Promise<string> {
  if (await keepPassword(password)) await writeSetting('credentials', nameFile(who));
  return password;
}

const nameFile = ({ username, invitee }: Omit<KeptSignIn, 'password'>): string => JSON.stringify({ username, invitee });

function parse(text: string | undefined): KeptSignIn | undefined {
  try {
    const file = JSON.parse(text ?? '') as Record<string, unknown> | null;
    if (typeof file !== 'object' || !file || typeof file.username !== 'string') return undefined;
    const password = typeof file.password === 'string' ? file.password : '';
    return { username: file.username, password, invitee: String(file.invitee) === 'true' };
  } catch {
    return undefined;
  }
}
