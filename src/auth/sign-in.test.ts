/*
 * Runs the real sign-in and sign-up against a faked phone and server. A test puts the next reply
 * into `server.reply`, mostly through `answer`, enters as one kind of user, and then looks at the
 * returned address, the pop-ups, the storage and the request left in `server.body`. The reply
 * stays until it is replaced, so one answer can serve several sign-ins in a row.
 */
import { describe, expect, it, vi } from 'vitest';
import { fillStorage } from '@fixtures/full-storage';
import { settled } from '@fixtures/time';
import { overlayText } from '@/app/screen/overlay';
import { popUps } from '@/app/screen/pop-ups';
import { keepPassword } from '@/phone/credentials';
import { playerId, untilNamed } from '@/phone/push';
import type { SignInResponse } from '@/protocol/http';
import type { Credential, OwnerEntry } from '@/protocol/users';
import { owner } from '@/services/account';
import { Lan } from '@/services/texts';
import { readOwners } from './owner-list';
import { signUp } from './owner-sign-up';
import { signIn, signInAgain } from './sign-in';

/**
 * Hoisted, because the `vi.mock` factories are moved above the imports and could not reach an
 * ordinary constant.
 */
const server = vi.hoisted((): { reply: object; body: { pId?: string } } => ({ reply: {}, body: {} }));

const phone = vi.hoisted(() => ({ file: '' }));

vi.mock('@/phone/files', () => ({
  readSetting: () => Promise.resolve(phone.file),
  writeSetting: (_: string, text: string) => Promise.resolve(void (phone.file = text)),
}));
vi.mock('@/phone/credentials', () => ({
  keepPassword: vi.fn(() => Promise.resolve(true)),
  forgetPassword: () => Promise.resolve(),
}));
// `playerId` stays the real ref, so a test can name the phone by setting it.
vi.mock('@/phone/push', async (original) => ({
  ...(await original<object>()),
  untilNamed: vi.fn(() => Promise.resolve()),
}));
vi.mock('@/services/http', async (original) => ({
  ...(await original<object>()),
  httpPost: (_: string, body: Record<string, unknown>) => {
    server.body = body;
    return Promise.resolve(server.reply);
  },
}));

/**
 * The least that `openSessionOrTell` accepts: a token and a credential. Fields in `credential`
 * override the defaults, and `more` adds to the reply around it.
 */
const answer = (credential: Partial<Credential>, more: Partial<SignInResponse> = {}) =>
  (server.reply = { token: 'token', credential: { _id: '1', email: 'ann@example.com', ...credential }, ...more });
const entry = (name: string, status: OwnerEntry['status'] = 'Accepted'): OwnerEntry => ({
  name,
  username: name,
  userId: `id-${name}`,
  status,
});

const ann = { username: ' ann@example.com ', password: ' secret ' };
const asOwner = () => signIn({ ...ann, invitee: false });
const asInvitee = () => signIn({ ...ann, invitee: true });
const asNewOwner = () =>
  signUp({ ...ann, email: '', reEmail: '', rePassword: '', macaddr: '' }, { geoLoc: 'Graz', coord: [15, 47] });

describe('signing in', () => {
  it('sends what was typed without the blanks around it', async () => {
    answer({});
    await asOwner();
    expect(server.body).toMatchObject({ username: 'ann@example.com', password: 'secret' });
    await asInvitee();
    expect(server.body).toMatchObject({ email: 'ann@example.com', password: 'secret' });
  });

  // The stored index counts only if it lies within the list: 2 is valid among 3 gateways, but not
  // among 2, where the last index is 1. 'x' parses to NaN, which fails both comparisons, so
  // gateway 0 opens.
  it.each([
    ['2', 3, 2],
    ['2', 2, 0],
    ['-1', 2, 0],
    ['x', 2, 0],
    [null, 0, 0],
  ])('as owner, with gateway %s shown last of %i, opens gateway %i', async (last, count, index) => {
    if (last) localStorage.setItem('nexoraIndex', last);
    // Only the length of `nexora` is read, so empty slots will do.
    answer({ nexora: Array(count) });
    expect(await asOwner()).toBe(`/get-gateways/${index}`);
  });

  it('works on a phone whose storage is full', async () => {
    fillStorage();
    answer({});
    expect(await asOwner()).toBe('/get-gateways/0');
    answer({ owner: [entry('eve'), entry('joe')] });
    expect([await asInvitee(), readOwners()]).toEqual(['/list-inviters', [entry('eve'), entry('joe')]]);
  });

  it.each([
    ['an owner', asOwner],
    ['an invitee', asInvitee],
    ['a new owner', asNewOwner],
  ])('leaves nothing to tap until the password of %s is kept', async (_, enter) => {
    // The promise runs its callback at once, so `keep` is set before anything can call it.
    let keep!: (isSafe: boolean) => void;
    vi.mocked(keepPassword).mockReturnValueOnce(new Promise((resolve) => (keep = resolve)));
    // The one accepted inviter is there for the invitee, who would otherwise get a complaint
    // instead of a gateway.
    answer({ owner: [entry('eve')] });
    const entering = enter();
    await settled();
    expect(overlayText.value).toBeDefined();
    keep(true);
    // The elements are evaluated in order, so the overlay is read only after the sign-in has
    // ended.
    expect([await entering, overlayText.value]).toEqual(['/get-gateways/0', undefined]);
  });

  it('by hand waits for the name of a new phone, and keeps the password; by itself it does neither', async () => {
    vi.mocked(keepPassword).mockClear();
    // `signInAgain` must not use up this one-time answer: its request still carries an empty
    // `pId`, and the sign-in by hand after it gets 'phone'.
    vi.mocked(untilNamed).mockImplementationOnce(() => Promise.resolve(void (playerId.value = 'phone')));
    const told = () => [server.body.pId, vi.mocked(keepPassword).mock.calls.length];
    answer({});
    expect([await signInAgain({ ...ann, invitee: false }), ...told()]).toEqual(['/get-gateways/0', '', 0]);
    expect([await asOwner(), ...told()]).toEqual(['/get-gateways/0', 'phone', 1]);
  });

  // Each reply lacks the token, the credential or both. The check comes before the session starts,
  // so nothing is stored, and each of the two sign-ins opens its own pop-up.
  it.each([{}, { token: 'token' }, { credential: { _id: '1' } }])(
    'stays signed out after the reply %j',
    async (reply) => {
      server.reply = reply;
      expect([await asOwner(), await asInvitee(), sessionStorage.length]).toEqual([undefined, undefined, 0]);
      expect(popUps.map(({ props }) => props.text)).toEqual([Lan.failConServer, Lan.failConServer]);
    },
  );

  it('keeps what the server leaves out as empty text', async () => {
    answer({ invitee: [{ email: 'bob@example.com', status: 'Accepted', gList: '' }] });
    await asOwner();
    await asInvitee();
    // Web storage turns an undefined value into the text 'undefined', which would later pass for a
    // real name or address.
    expect(Object.values({ ...sessionStorage })).not.toContain('undefined');
  });

  // The number of entries decides before their status does: with two inviters the list opens
  // although the first is only 'Invited'. A contractor (`buss`) gets the list even when it is
  // empty or has a single client.
  it.each([
    ['no list', undefined, false, undefined, 'No inviter is found in your account.'],
    ['an empty list', [], false, undefined, 'No inviter is found in your account.'],
    ['one inviter', [entry('eve')], false, '/get-gateways/0', undefined],
    ['one refused inviter', [entry('eve', 'Disabled')], false, undefined, /current status is Disabled\.$/],
    ['two inviters', [entry('eve', 'Invited'), entry('joe')], false, '/list-inviters', undefined],
    ['no client', [], true, '/list-inviters', undefined],
    ['one client', [entry('eve')], true, '/list-inviters', undefined],
  ])('as invitee or contractor with %s', async (_, list, buss, address, complaint) => {
    answer({ owner: list, buss }, { inviteeStatus: list?.length === 1 ? list[0].status : undefined });
    expect(await asInvitee()).toBe(address);
    const text = popUps[0]?.props.text;
    if (complaint) expect(text).toMatch(complaint);
    else expect([text, readOwners()]).toEqual([undefined, list]);
    // Only the direct way to the gateways picks an owner. On the list screen none is chosen yet,
    // so `ownerId` must be absent.
    expect([owner.value?.name, sessionStorage.getItem('ownerId')]).toEqual(
      address === '/get-gateways/0' ? ['eve', 'id-eve'] : [undefined, null],
    );
  });
});

// The first text can't be parsed, the next two parse to something other than a list, and the last
// is a list without one usable entry.
it.each(['{', 'null', '{"a":1}', '[null,3,{}]'])('a damaged list of inviters counts as empty: %s', (text) => {
  localStorage.setItem('owners', text);
  expect(readOwners()).toEqual([]);
});
