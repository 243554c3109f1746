import { inTime } from './in-time';
import { isAndroid, isIOS, isNative } from './platform';

const FOLDER = 'brimvelSys';

/** Writes wait for one another: two at once would both make the folder, or mix in one file. */
let lastWrite = Promise.resolve();

/** The text of a settings file, as last written; undefined when there is no such file. */
export async function readSetting(name: string): Promise<string | undefined> {
  await lastWrite;
  const { Filesystem, Encoding } = await import('@capacitor/filesystem');
  try {
    const file = { ...(await place(name)), encoding: Encoding.UTF8 };
    const { data } = await inTime(Filesystem.readFile(file));
    return data as string;
  } catch (error) {
    if (isNotFound(error)) return undefined;
    throw error;
  }
}

/** Replaces a settings file. On a full phone that may leave it empty, and the app goes on. */
export function writeSetting(name: string, text: string): Promise<void> {
  lastWrite = lastWrite.then(() => write(name, text)).catch(() => console.warn(`Setting ${name} was not written`));
  return lastWrite;
}

/** Replaces the characters that a file name can't contain. */
export const fileName = (text: string): string => text.replace(/[\\/:*?"<>|\p{Cc}]/gu, '_');

/** Gives the user a text file and returns its address. A browser downloads the file, so there it is undefined. */
export async function exportFile(name: string, text: string): Promise<string | undefined> {
  const path = fileName(name);
  if (!isNative) return download(path, text);

  const { Filesystem, Directory, Encoding } = await import('@capacitor/filesystem');
  const writeTo = async (directory: (typeof Directory)[keyof typeof Directory]) =>
    (await Filesystem.writeFile({ path, directory, data: text, encoding: Encoding.UTF8, recursive: true })).uri;
  if (isIOS) return writeTo(Directory.Documents);
  // Newer versions of Android don't let apps write to the root of the shared storage, nor users look into the app's own
  // folder. So the first place that works is taken.
  return writeTo(Directory.ExternalStorage)
    .catch(() => writeTo(Directory.Documents))
    .catch(() => writeTo(Directory.Data));
}

async function write(name: string, text: string): Promise<void> {
  const { Filesystem, Encoding } = await import('@capacitor/filesystem');
  const file = { ...(await place(name)), data: text, encoding: Encoding.UTF8, recursive: true };
  await inTime(Filesystem.writeFile(file));
}

async function place(name: string) {
  const { Directory } = await import('@capacitor/filesystem');
  return { path: `${FOLDER}/${name}`, directory: isAndroid ? Directory.Data : Directory.Documents };
}

/** Phones report a missing file by a code, a browser only by the text of the error. */
function isNotFound(error: unknown): boolean {
  const { code, message } = error as { code?: string; message?: string };
  return code === 'OS-PLUG-FILE-0008' || message === 'File does not exist.';
}

function download(name: string, text: string): undefined {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(new Blob([text], { type: 'text/plain' }));
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}
