import { expect, test, vi } from 'vitest';
import { composeMail } from './mail';

const open = vi.hoisted(() => vi.fn());
vi.mock('capacitor-email-composer', () => ({ EmailComposer: { open } }));
vi.mock('./platform', () => ({ isNative: true }));

test('an attached text arrives as it was, in any language', async () => {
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
