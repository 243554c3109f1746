import { expect, it, vi } from 'vitest';
import { gateway, keepTree } from '@fixtures/garden';
import { startLink } from '@/app/link/link';
import { popUps } from '@/app/screen/pop-ups';
import { beginSignIn } from '@/auth/automatic-sign-in';
import { saveOwners } from '@/auth/owner-list';
import { keepKnownGateways } from '@/local/link/known-gateways';
import type { OwnerEntry } from '@/protocol/records';
import { account, owner } from '@/services/account';
import { HttpError, httpGet } from '@/services/http';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';
import { openMainScreen } from './main-load';

vi.mock('@/app/link/link', async (original) => ({ ...(await original<object>()), startLink: vi.fn() }));
vi.mock('@/local/link/known-gateways');
vi.mock('@/services/http', async (original) => ({ ...(await original<object>()), httpGet: vi.fn() }));
vi.mock('./server-events', () => ({ serverEvents: {} }));

it('whom an invitee looks at is known again after a reload, before anything can be sent', async () => {
  saveOwners([{ userId: 'o1' }, { userId: 'o2', status: 'Disabled' }] as OwnerEntry[]);
  session.set('inviteeLogin', true);
  session.set('ownerId', 'o2');
  keepTree(gateway([]));
  owner.value = undefined;

  vi.mocked(startLink).mockImplementation(() =>
    expect(owner.value).toMatchObject({ userId: 'o2', status: 'Disabled' }),
  );
  await openMainScreen();
  expect(startLink).toHaveBeenCalledOnce();
});

it('the gateways of a fresh device list may be reached on the home network', async () => {
  const tree = { nexora: [gateway([], { macaddr: 'A' }), gateway([], { macaddr: 'B' })] };
  account.value = undefined;
  vi.mocked(httpGet).mockResolvedValue({ device: tree, GTimeStamps: [], dT: 0 });
  await openMainScreen();
  expect(keepKnownGateways).toHaveBeenCalledWith(['A', 'B']);
});

it.each([
  ['the server refuses it', new HttpError(403, { message: 'No access.' }), 'No access.'],
  ['no answer comes', new HttpError(0, undefined), Lan.failConServer],
])('the home screen says why there is no device list when %s', async (_, failure, text) => {
  vi.spyOn(location, 'reload').mockReturnValue();
  account.value = undefined;
  vi.mocked(httpGet).mockRejectedValue(failure);
  await openMainScreen();
  await beginSignIn();
  expect(popUps.map(({ props }) => props.text)).toEqual([text]);
});
