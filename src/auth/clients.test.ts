/*
 * Checks what a user can do with the list of inviters and clients: open an entry, repeat an
 * invitation, ask for its status, and sign up a new client. The mocked `httpPost` answers with
 * whatever `server.reply` holds and records the body it was given. The tests then compare the
 * returned route, the chosen owner, the saved list and the message told to the user.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { told } from '@fixtures/pop-ups';
import { placeStep } from '@/app/input/place-step';
import { online } from '@/phone/network';
import type { InviteStatus, OwnerEntry } from '@/protocol/users';
import { owner } from '@/services/account';
import { settings } from '@/services/settings';
import { Lan, words } from '@/services/texts';
import { fetchClientStatus, inviteClientAgain, openOwner } from './clients';
import { newClientForm, signUpClient } from './new-client';
import { owners, readOwners, saveOwners } from './owner-list';

const server = vi.hoisted(() => ({ reply: {}, body: undefined as Record<string, unknown> | undefined }));

// Only `httpPost` is replaced; the rest of the module stays real, so whatever else the tested code
// imports from it still works.
vi.mock('@/services/http', async (original) => ({
  ...(await original<object>()),
  httpPost: (_: string, body: Record<string, unknown>) => {
    server.body = body;
    return Promise.resolve(server.reply);
  },
}));

const entry = (name: string, status: InviteStatus): OwnerEntry => ({ name, username: name, userId: name, status });

beforeEach(() => {
  owner.value = undefined;
  // Cleared so that a body found after a test can only come from that test's own request.
  server.body = undefined;
});

describe('a tap on an inviter or client', () => {
  // "Disabled" depends on who taps: a contractor still gets in, anyone else is told why not.
  // "Invited" and "Rejected" open nothing and tell nothing.
  it.each([
    ['Accepted', false, true],
    ['Disabled', false, false],
    ['Disabled', true, true],
    ['Invited', true, false],
    ['Rejected', true, false],
  ] as const)('who is "%s" (contractor: %s) opens the gateways: %s', (status, buss, opens) => {
    sessionStorage.setItem('buss', String(buss));
    expect(openOwner(entry('ann', status))).toBe(opens ? '/get-gateways/0' : undefined);
    expect([owner.value?.name, sessionStorage.getItem('ownerId')]).toEqual(opens ? ['ann', 'ann'] : [undefined, null]);
    expect(told()).toBe(status === 'Disabled' && !buss ? Lan.invSignErr3 : undefined);
  });
});

it('a client who is tapped without reception leaves the user on the list', () => {
  online.value = false;
  expect([openOwner(entry('ann', 'Accepted')), owner.value, told()]).toEqual([undefined, undefined, Lan.appOffline]);
  // The network state is shared by the tests, and the later ones expect to be online.
  online.value = true;
});

describe('an invitation', () => {
  const ann = entry('ann', 'Invited');
  beforeEach(() => saveOwners([entry('bob', 'Accepted'), ann]));

  // "notFound" removes the entry, while an unknown `res` leaves it as it was. A `message` is shown
  // only if it is text; an object gives the general connection error.
  it.each([
    [inviteClientAgain, { res: 'ok' }, 'Invited', Lan.inviteUser],
    [inviteClientAgain, { res: 'Rejected' }, 'Rejected', Lan.invitationRejected],
    [inviteClientAgain, { res: 'Disabled' }, 'Disabled', Lan.invitationDisabled],
    [inviteClientAgain, { res: 'notFound' }, undefined, Lan.fetchNotFound],
    [inviteClientAgain, { message: 'Try later.' }, 'Invited', 'Try later.'],
    [inviteClientAgain, { message: { code: 7 } }, 'Invited', Lan.failConServer],
    [fetchClientStatus, { res: 'ok', status: 'Accepted' }, 'Accepted', undefined],
    [fetchClientStatus, { res: 'notFound' }, undefined, Lan.fetchNotFound],
    [fetchClientStatus, { res: 'other' }, 'Invited', undefined],
  ] as const)('%o, answered by %o', async (operation, reply, status, text) => {
    server.reply = reply;
    // Not awaited yet, so that the list can be reordered before the answer is handled.
    const asked = operation(ann);
    // The list changes while the answer is under way.
    saveOwners([ann, entry('bob', 'Accepted')]);
    // Ann has moved from second to first place, so code that remembered her position would now
    // change Bob.
    await asked;
    expect(owners.value.find(({ name }) => name === 'ann')?.status).toBe(status);
    expect(owners.value.find(({ name }) => name === 'bob')?.status).toBe('Accepted');
    // The stored list must match the one in memory, or a reload would bring back the old status.
    expect([readOwners(), told()]).toEqual([owners.value, text]);
  });
});

describe("a new client's account", () => {
  const place = { geoLoc: 'Graz', region: 'Stmk', country: 'AT', coord: [15, 47] as [number, number] };

  async function send(): Promise<string | undefined> {
    // An empty class is enough for the geocoder, since the place is handed over as already
    // detected.
    window.google = { maps: { Geocoder: class {} as never } };
    const form = newClientForm();
    const email = ' An.na-Lee_x@Example.com ';
    Object.assign(form.fields, { clientName: ' Ann ', email, reEmail: email, macaddr: '1234-5678-9ABC-DEF0-4D2E' });
    return signUpClient(form, Object.assign(placeStep(), { detected: place }));
  }

  it('gets a name from the address without its blanks, and the gateways of the first entry open', async () => {
    settings.clientPassword = '135790';
    server.reply = { owner: [entry('new', 'Accepted'), entry('old', 'Accepted')] };
    // The reply lists two owners: the first is opened, and both are saved.
    expect(await send()).toBe('/get-gateways/0');
    expect(server.body).toMatchObject({
      email: 'an.na-lee_x@example.com',
      password: '135790',
      ownerName: 'Ann',
      ...place,
    });
    // The name keeps the capitals of the typed address, although the address itself is sent in
    // lower case. Its last eight characters aren't fixed, so only their kind is checked.
    expect(server.body?.username).toMatch(/^AnnaLee_[0-9a-zA-Z]{8}$/);
    expect(server.body?.macaddr).toBe('123456789ABCDEF04D2E');
    expect([owner.value?.name, readOwners().length]).toEqual(['new', 2]);
  });

  it('is not made as long as there is no initial password for it', async () => {
    settings.clientPassword = '';
    // The undefined body shows that the sign-up stopped before any request was posted.
    expect([await send(), server.body, told()]).toEqual([undefined, undefined, words.noClientPassword]);
  });
});
