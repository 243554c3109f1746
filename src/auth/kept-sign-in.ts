import { forgetPassword, keepPassword, readPassword } from '@/phone/credentials';
import { readSetting, writeSetting } from '@/phone/files';

/** The sign-in that the phone keeps for the next start. */
export interface KeptSignIn {
  username: string;
  invitee: boolean;
  /** From the phone's secure store; only the sign-in may use it. */
  password: string;
}

/** Undefined if nothing was kept yet, or after a sign-out that deleted the password. */
export async function readKeptSignIn(): Promise<KeptSignIn | undefined> {
  const file = parse(await readSetting('credentials').catch(() => undefined));
  if (!file) return undefined;
  const password = file.password ? await takeOverPassword(file) : await readPassword().catch(() => undefined);
  return file.username && password ? { ...file, password } : undefined;
}

let last: Promise<unknown> = Promise.resolve();

/**
 * Changes run one after the other. Otherwise a new name could bring back a password that a sign-out has just deleted.
 */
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

/** Deletes the kept password: the next start asks for it. Fails if the phone can't delete it. */
export const forgetKeptPassword = (who: Omit<KeptSignIn, 'password'>): Promise<void> => inTurn(() => keepNameOnly(who));

/**
 * Never joins a password with the name of another user, even if the phone has no room for the new name, or the app is
 * closed between two steps.
 */
async function keep({ password, ...who }: KeptSignIn): Promise<void> {
  // A file that can't be read may hold any name, and is written anew.
  const isNamed = async () => (await readSetting('credentials').catch(() => undefined)) === fileText(who);
  try {
    if (!(await isNamed())) await keepNameOnly(who);
    if ((await isNamed()) && !(await keepPassword(password))) await forgetPassword();
  } catch {
    // The next start asks for the password.
  }
}

async function keepNameOnly(who: Omit<KeptSignIn, 'password'>): Promise<void> {
  await forgetPassword();
  await writeSetting('credentials', fileText(who));
  // An earlier version kept the password in this file: if the phone could not rewrite it, the password is still there.
  if (parse(await readSetting('credentials'))?.password) throw new Error('The password stays in its file');
}

/**
 * A file of an earlier version still contains the password: it is rewritten once the password is in the secure store.
 */
async function takeOverPassword({ password, ...who }: KeptSignIn): Promise<string> {
  if (await keepPassword(password)) await writeSetting('credentials', fileText(who));
  return password;
}

const fileText = ({ username, invitee }: Omit<KeptSignIn, 'password'>): string => JSON.stringify({ username, invitee });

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
