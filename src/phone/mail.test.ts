import { expect, test, vi } from 'vitest';
import { openApp } from './launcher';
import { composeMail } from './mail';

const { open, hasAccount } = vi.hoisted(() => ({ open: vi.fn(), hasAccount: vi.fn() }));
vi.mock('capacitor-email-composer', () => ({ EmailComposer: { open, hasAccount } }));
vi.mock('./launcher');
vi.mock('./platform', () => ({ isNative: true }));

test('an attached text arrives as it was, in any language', async () => {
  hasAccount.mockResolvedValue({ hasAccount: true });
  await composeMail({
    to: 'me@example.com',
    subject: '',
    body: '',
    attachment: { name: 'a.csv', text: '日付,Größe\r\n' },
  });
  const [{ path, ...attachment }] = (open.mock.calls[0] as [{ attachments: { path: string }[] }])[0].attachments;
  expect([attachment, Buffer.from(path, 'base64').toString()]).toEqual([
    { type: 'base64', name: 'a.csv' },
    '日付,Größe\r\n',
  ]);
});

test('without an account the composer stays shut: another program gets the letter, unless it carries a file', async () => {
  open.mockClear();
  hasAccount.mockResolvedValue({ hasAccount: false });
  vi.mocked(openApp).mockResolvedValue(true);
  const mail = { to: 'me@example.com', subject: 'A&B', body: '' };
  await composeMail(mail);
  await expect(composeMail({ ...mail, attachment: { name: 'a.csv', text: '' } })).rejects.toThrow();
  expect(vi.mocked(openApp).mock.calls).toEqual([['mailto:me%40example.com?subject=A%26B&body=']]);
  expect(open).not.toHaveBeenCalled();
});

test('two taps open one letter, and the next tap after that another', async () => {
  open.mockClear();
  hasAccount.mockResolvedValue({ hasAccount: true });
  const mail = { to: 'me@example.com', subject: '', body: '' };
  await Promise.all([composeMail(mail), composeMail(mail)]);
  expect(open).toHaveBeenCalledTimes(1);
  await composeMail(mail);
  expect(open).toHaveBeenCalledTimes(2);
});

test('a letter whose end is never told keeps the next one shut for three seconds', async () => {
  vi.useFakeTimers();
  open.mockClear();
  open.mockReturnValue(new Promise(() => {}));
  const mail = { to: 'me@example.com', subject: '', body: '' };
  for (const seconds of [0, 2, 2]) {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    void composeMail(mail);
  }
  await vi.advanceTimersByTimeAsync(0);
  expect(open).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});
