/*
 * Follows a history out of the app as a CSV file and a letter, and its deletion on the server. The
 * link, the mail program and the writing of files are mocked, while the days come from the real
 * `historyDays`. Each test calls `show` first, because export and deletion take their device,
 * period and traits from the kept history and not from arguments.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { texts } from '@fixtures/pop-ups';
import { sendSocketCmd, type Sent } from '@/app/link/commands';
import { openPanel, showDeviceList, shownPanel } from '@/app/screen/panels';
import { popUps } from '@/app/screen/pop-ups';
import { exportFile } from '@/phone/files';
import { composeMail } from '@/phone/mail';
import { session } from '@/services/session';
import { Lan, words } from '@/services/texts';
import { wallTime } from '@/services/wall-time';
import { historyDays } from './days';
import { exportHistory } from './export';
import { deleteHistory, onRemoveWateringHistoryRes } from './removal';
import { keepHistory, type History } from './shown-history';

vi.mock('@/app/link/commands');
vi.mock('@/phone/mail');
// Only `exportFile` is replaced; whatever else the module exports stays real.
vi.mock('@/phone/files', async (original) => ({ ...(await original<object>()), exportFile: vi.fn() }));

const first = wallTime({ Y: 2026, X: 6, Z: 1 });
const today = wallTime({ Y: 2026, X: 6, Z: 30 });
/**
 * One record of each kind: a watering, a rain skip known by its negative length, and a low
 * temperature skip whose length is positive but whose `st` is set.
 */
const records = [
  { mac: 'D1', Y: 20260602, H: 5, M: 7, D: 2, S: 30, vol: 8000 },
  { mac: 'D1', Y: 20260603, H: 20, M: 0, D: -10, x: 5, fl: 'p' as const },
  { mac: 'D1', Y: 20260604, H: 6, M: 0, D: 15, x: 2, st: 1 },
];
const traits = { range: 30, first, today, showSeconds: true, volDecimal: 1 } as const;
const show = (fields: Partial<History> = {}) =>
  keepHistory({
    ...traits,
    scope: { gatewayId: '', deviceId: 'D1' },
    deviceName: 'Roses / "Queen"',
    hasVolumes: true,
    days: historyDays(records, first, today),
    ...fields,
  });

beforeEach(() => {
  // Clears results as well as calls, so a test that needs a file location or a letter must set it
  // up itself; otherwise the mocks give undefined.
  vi.resetAllMocks();
  showDeviceList();
  openPanel('wateringHistory');
  session.set('email', 'me@example.com');
});

it('the file has a line for each watering and each skipped one, and travels in a letter to its user', async () => {
  show();
  vi.mocked(exportFile).mockResolvedValue('file:///x.csv');
  vi.mocked(composeMail).mockResolvedValue();
  await exportHistory();
  // The slash and both quotes become underscores in the file name, while the subject of the letter
  // keeps the name as it is.
  const name = 'Roses _ _Queen__watering_history_20260601_20260630.csv';
  // Durations are whole minutes, so 2 min 30 s is written as 2, and 8000 mL as 8.0. Both kinds of
  // skip get a minus sign, even the temperature skip, which came in as 15. Hours are not padded,
  // minutes are.
  const text =
    'Date,Time,Duration,Volume,Cost\r\n20260602,5:07,2,8.0,0.01\r\n20260603,20:00,-10,0,0\r\n20260604,6:00,-15,0,0\r\n';
  expect(exportFile).toHaveBeenCalledWith(name, text);
  const subject = 'Roses / "Queen" -- Watering History (20260601-20260630)';
  expect(composeMail).toHaveBeenCalledWith({ to: 'me@example.com', subject, body: '', attachment: { name, text } });
});

it('without a flow meter the file has three columns, and of all devices it says so', async () => {
  show({ scope: { gatewayId: '' }, hasVolumes: false });
  // `exportFile` gives no location here, as its mock was reset, and no letter is composed.
  await exportHistory();
  const text = 'Date,Time,Duration\r\n20260602,5:07,2\r\n20260603,20:00,-10\r\n20260604,6:00,-15\r\n';
  expect(exportFile).toHaveBeenCalledWith('All_watering_history_20260601_20260630.csv', text);
  expect(composeMail).not.toHaveBeenCalled();
});

it('what fails is told: the file, or the letter alone', async () => {
  show();
  // The first export fails at the file, so no letter is tried. The second one saves the file and
  // fails at the letter, which has a message of its own.
  vi.mocked(exportFile).mockRejectedValueOnce(new Error('disk full')).mockResolvedValue('file:///x.csv');
  vi.mocked(composeMail).mockRejectedValue(new Error('no mail program'));
  await exportHistory();
  expect([texts(), vi.mocked(composeMail).mock.calls.length]).toEqual([[Lan.ofail], 0]);
  await exportHistory();
  expect(texts()).toEqual([Lan.ofail, words.savedNotSent]);
});

it('a history is deleted for the device that was on screen, and only this phone hears of it', async () => {
  show();
  const removed = deleteHistory();
  // The deletion waits for this pop-up, so it has to be closed before `removed` is awaited, or the
  // test would hang.
  popUps[0].close(true);
  await removed;
  expect(sendSocketCmd).toHaveBeenCalledWith('removeWateringHistory', { macaddr: 'D1' }, { about: 'D1' });
  const sent = { about: 'D1' } as Sent<'removeWateringHistory'>;
  // Without `sent` the reply changes nothing here, though it reports success: the only text below
  // comes from the failure that follows, and the history stays open.
  onRemoveWateringHistoryRes({ result: 'Succeed', info: '' });
  onRemoveWateringHistoryRes({ result: 'tFindError', info: '' }, sent);
  expect([texts(), shownPanel.value]).toEqual([[Lan.ofail], 'wateringHistory']);
  // Success for the phone that asked is told, and closes the history in favour of the device list.
  onRemoveWateringHistoryRes({ result: 'Succeed', info: '' }, sent);
  expect([texts().at(-1), shownPanel.value]).toEqual([Lan.delWaterOk, 'deviceList']);
});
