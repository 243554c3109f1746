/*
 * Sends commands through the socket fixtures, moves a fake clock and hands in answers with
 * `takeAnswered`, to check how long a command is awaited and what its end does to the screen and
 * the link. A rename is awaited in two stages: ten seconds with the screen covered, then sixty
 * more in which a late answer still counts. The results are read from `overlayText`, `popUps` and
 * the calls of the socket fixtures.
 */
import { describe, expect, it, vi } from 'vitest';
import { GATEWAY, gateway, keepTree } from '@fixtures/garden';
import { connectLink, renewLink, sentCommands, withdraw } from '@fixtures/socket';
import { overlayText } from '@/app/screen/overlay';
import { popUps } from '@/app/screen/pop-ups';
import { askForTree, sendSocketCmd, takeAnswered } from './commands';

const [LAWN, ROSES] = ['BBBB000000000001_1', 'BBBB000000000001_2'] as const;

const renameTo = (tMacaddr: string, name: string) =>
  sendSocketCmd(
    'editPendravelName',
    {
      gIndex: '0' as never,
      gMacaddr: GATEWAY,
      tMacaddr,
      name,
      userList: '',
      userId: 'me',
      device: 'pendravel',
      requestSync: false,
      ownerUsername: '',
    },
    { about: tMacaddr },
  );
const renamed = (tMacaddr: string, name: string) =>
  takeAnswered('editPendravelName-res', {
    gMacaddr: GATEWAY,
    tMacaddr,
    name,
    result: 'Succeed',
    userId: 'me',
    errMsg: '',
    device: 'pendravel',
    gIndex: '0',
  });

it.each([
  ['is asked for once more', () => {}, 2],
  ['is not missed if another has come', () => keepTree(gateway([])), 1],
])('a device list that got lost %s', (_, meanwhile, asked) => {
  askForTree();
  // The first request times out at 10 s and its repeat is due 60 s later, so at 69 s there is
  // still one. The repeat has no follow-up of its own, which is why ten more minutes end at two.
  vi.advanceTimersByTime(69_000);
  expect(sentCommands()).toHaveLength(1);
  meanwhile();
  vi.advanceTimersByTime(600_000);
  expect(sentCommands()).toHaveLength(asked);
});

describe('an awaited command', () => {
  it('ends only by its own answer, and keeps the screen covered until then', () => {
    renameTo(LAWN, 'Lawn');
    renameTo(ROSES, 'Roses');
    expect(renamed(ROSES, 'Roses')?.payload).toMatchObject({ name: 'Roses' });
    expect(overlayText.value).toBeDefined();
    vi.advanceTimersByTime(10_000);
    expect(popUps).toHaveLength(1);
    expect(overlayText.value).toBeUndefined();
  });

  // Lawn goes out at 0 s and is answered at 6 s; Roses goes out at 6 s and is due at 16 s. So
  // nothing may show at 15 s, and the pop-up has to come at 16 s.
  it('has a time-out that an older or a newer command does not shorten', () => {
    renameTo(LAWN, 'Lawn');
    vi.advanceTimersByTime(6000);
    renamed(LAWN, 'Lawn');
    renameTo(ROSES, 'Roses');
    vi.advanceTimersByTime(9000);
    expect(popUps).toHaveLength(0);
    vi.advanceTimersByTime(1000);
    expect(popUps).toHaveLength(1);
  });

  it('does not go out any more once the user was told that it failed', () => {
    renameTo(LAWN, 'Lawn');
    vi.advanceTimersByTime(10_000);
    expect(withdraw.mock.calls.map(([command]) => command)).toEqual(['editPendravelName']);
    expect(renewLink).toHaveBeenCalledTimes(1);
  });

  it('leaves the link alone while another command may still be answered', () => {
    renameTo(LAWN, 'Lawn');
    vi.advanceTimersByTime(5000);
    renameTo(ROSES, 'Roses');
    vi.advanceTimersByTime(5000);
    // Lawn is overdue at 10 s, but Roses has until 15 s. The renewal is only noted as due, and
    // `takeAnswered` carries it out once nothing is awaited in time.
    expect(renewLink).toHaveBeenCalledTimes(0);
    renamed(ROSES, 'Roses');
    expect(renewLink).toHaveBeenCalledTimes(1);
  });

  it('still takes a late answer for a minute, which closes the pop-up about its failure', () => {
    renameTo(LAWN, 'Lawn');
    vi.advanceTimersByTime(15_000);
    expect(renamed(LAWN, 'Lawn')?.about).toBe(LAWN);
    expect(popUps).toHaveLength(0);
    renameTo(LAWN, 'Lawn');
    // A late answer counts until 10 s + 60 s = 70 s after sending. Then the entry is forgotten,
    // and the same answer finds nothing.
    vi.advanceTimersByTime(70_000);
    expect(renamed(LAWN, 'Lawn')).toBeUndefined();
  });

  it('leaves the pop-up about its failure for the user to close when no answer ever comes', () => {
    renameTo(LAWN, 'Lawn');
    vi.advanceTimersByTime(10 * 60_000);
    expect(popUps).toHaveLength(1);
  });

  it('prefers the command still in time over one that has timed out', () => {
    renameTo(LAWN, 'Old');
    vi.advanceTimersByTime(11_000);
    renameTo(LAWN, 'New');
    expect(renamed(LAWN, 'New')?.payload).toMatchObject({ name: 'New' });
  });

  it('is not answered by what another phone did to another device', () => {
    renameTo(LAWN, 'Lawn');
    expect(renamed(ROSES, 'Roses')).toBeUndefined();
    expect(overlayText.value).toBeDefined();
  });

  it('tests a silent link first, but not while a device list is awaited', () => {
    askForTree();
    // `askForTree` has already called `connectLink`, as its own request wasn't awaited yet when
    // the link was prepared.
    connectLink.mockClear();
    renameTo(LAWN, 'Lawn');
    expect(connectLink).not.toHaveBeenCalled();
    takeAnswered('getAllDevices-res', {});
    renameTo(LAWN, 'Lawn');
    expect(connectLink).toHaveBeenCalled();
  });

  it('keeps what was sent although the draft changes meanwhile', () => {
    const slots = [{ H: 6, M: 0, D: 5 }];
    const payload = { gMacaddr: GATEWAY, tMacaddr: LAWN, tempSlot: { slot: slots } };
    sendSocketCmd('saveOddEvenSlot', payload as never, { about: LAWN });
    // `toMatchObject` also compares the length of arrays, so this second slot would fail the test
    // if the payload shared the draft's array.
    slots.push({ H: 7, M: 0, D: 5 });
    const answer = { gMacaddr: GATEWAY, tMacaddr: LAWN, result: 'Succeed' };
    expect(takeAnswered('saveOddEvenSlot-res', answer as never)?.payload).toMatchObject({
      tempSlot: { slot: [{ H: 6 }] },
    });
  });
});
