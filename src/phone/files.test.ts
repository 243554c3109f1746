import { beforeEach, expect, test, vi } from 'vitest';
import { exportFile, readSetting, writeSetting } from './files';

const { disk, phone } = vi.hoisted(() => ({
  disk: { readFile: vi.fn(), writeFile: vi.fn() },
  phone: { isNative: false, isAndroid: false, isIOS: false },
}));
vi.mock('./platform', () => phone);
vi.mock('@capacitor/filesystem', async (original) => ({ ...(await original<object>()), Filesystem: disk }));
beforeEach(() => vi.resetAllMocks());

test.each([
  ['Android and iOS', Object.assign(new Error("'readFile' failed"), { code: 'OS-PLUG-FILE-0008' })],
  ['a browser', new Error('File does not exist.')],
])('a missing file is no failure on %s', async (_platform, error) => {
  disk.readFile.mockRejectedValue(error);
  await expect(readSetting('fDay')).resolves.toBeUndefined();
});

test('a file that is there but cannot be read is not taken for a missing one', async () => {
  disk.readFile.mockRejectedValue(Object.assign(new Error('Disk error'), { code: 'OS-PLUG-FILE-0013' }));
  await expect(readSetting('fDay')).rejects.toThrow('Disk error');
});

test('writes go one after another, past a failed one, and a read waits for them', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const log: string[] = [];
  disk.writeFile.mockImplementation(async ({ data }: { data: string }) => {
    log.push(`${data} begins`);
    await new Promise((resolve) => setTimeout(resolve, 5));
    if (data === 'secret') throw new Error('secret');
    log.push(`${data} ends`);
  });
  disk.readFile.mockImplementation(() => ({ data: log.at(-1) }));

  void writeSetting('fDay', 'secret');
  void writeSetting('fDay', 'second');
  expect(await readSetting('fDay')).toBe('second ends');
  expect(log).toEqual(['secret begins', 'second begins', 'second ends']);
  expect(warn.mock.calls.flat().join()).not.toContain('secret');
});

test('a write that the phone never answers holds up the others for ten seconds only', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  disk.writeFile.mockReturnValueOnce(new Promise(() => {}));
  disk.readFile.mockResolvedValue({ data: 'text' });
  void writeSetting('fDay', '1');
  const reading = readSetting('tUnit');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await reading).toBe('text');
  vi.useRealTimers();
});

test('Android keeps an exported file where its user finds it, if there is any such place', async () => {
  Object.assign(phone, { isNative: true, isAndroid: true });
  const open = new Set(['DOCUMENTS', 'DATA']);
  disk.writeFile.mockImplementation(async ({ directory }: { directory: string }) =>
    open.has(directory) ? Promise.resolve({ uri: directory }) : Promise.reject(new Error('Not permitted')),
  );
  expect(await exportFile('a.csv', '')).toBe('DOCUMENTS');
  open.delete('DOCUMENTS');
  expect(await exportFile('a.csv', '')).toBe('DATA');
});
