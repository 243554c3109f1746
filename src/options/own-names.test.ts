/*
 * Checks the dialogs for the user's names, address, password and business profile, from the typed
 * text to the stored result. A test opens a dialog, fills it in with `answer`, and plays the
 * server's part with `reply` or, for the password, with a mocked HTTP call. It then compares what
 * was sent with what the user record, the session and the owner list hold. Socket changes count
 * only after a reply, so the order of answer and reply matters.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { answer, question, told } from '@fixtures/pop-ups';
import { hear } from '@fixtures/server';
import { sent } from '@fixtures/socket';
import { popUps } from '@/app/screen/pop-ups';
import { readOwners, saveOwners, viewOwner } from '@/auth/owner-list';
import type { ServerEvent } from '@/protocol/events';
import { owner, user } from '@/services/account';
import { session } from '@/services/session';
import { Lan } from '@/services/texts';
import { businessProfileForm, editBusinessProfile } from './business';
import { saveOwnerNote } from './inviter';
import { editEmail, editOwnerName, editUsername } from './own-names';
import { editPassword, passwordForm } from './password';

vi.mock('@/phone/files', () => import('@fixtures/settings-files'));

/**
 * Vitest moves `vi.mock` calls above the imports, so the mock function has to be created in
 * `vi.hoisted` to exist by then.
 */
const server = vi.hoisted(() => ({ post: vi.fn() }));
// Only `httpPost` is replaced; the rest of the module stays real.
vi.mock('@/services/http', async (original) => ({ ...(await original<object>()), httpPost: server.post }));

const reply = (command: string, result = 'Succeed', errMsg = '') =>
  hear(`${command}-res` as ServerEvent, { result, errMsg });

beforeEach(() => {
  user.value = { username: 'ann_b', email: 'ann@example.com' };
});

describe('the own name and address', () => {
  it.each([
    ['   ', Lan.isRequired],
    ['ab!', `${Lan.minLen5} ${Lan.invalidChars}`],
    [`${'a1'.repeat(12)}-`, `${Lan.maxLen20} ${Lan.invalidChars}`],
    ['abcd ', Lan.minLen5],
    [' ann_b ', Lan.sameUsernameErr],
    ['Ann_b', undefined],
  ])('user name "%s"', (name, problem) => {
    // Length and sameness are judged without the outer blanks: "abcd " has four characters left
    // and is too short. Case does count, so "Ann_b" is a new name for "ann_b".
    void editUsername();
    expect(question().check(name)).toBe(problem);
  });

  it.each([
    [' ANN@example.com ', Lan.emailSame],
    [`-${'a'.repeat(100)}`, `${Lan.invalidEmail} ${Lan.emailTooLong}`],
    [` ${'a'.repeat(88)}@example.com `, undefined],
  ])('address "%s"', (email, problem) => {
    void editEmail();
    expect(question().check(email)).toBe(problem);
  });

  it('change with what was sent, and by no answer that nobody asked for', async () => {
    // No request is waiting here, so each of these successes must leave the record alone.
    for (const command of ['changeUsername', 'changeEmail', 'changeOwnerName', 'changeBuss']) reply(command);
    expect(user.value).toEqual({ username: 'ann_b', email: 'ann@example.com' });

    void editEmail();
    await answer(' New@Example.com ');
    // The first request is still open, so the dialog offers the text just as it was typed, with
    // blanks and capitals.
    void editEmail();
    expect(question().text).toBe(' New@Example.com ');
    // Cancelling clears the kept text but does not withdraw the request: the reply still brings in
    // the address that was sent, trimmed and in lower case.
    await answer();
    reply('changeEmail');
    expect([user.value.email, session.get('email')]).toEqual(['new@example.com', 'new@example.com']);
  });

  it('stay when refused, and the refused text stands in the next dialog until that is cancelled', async () => {
    void editUsername();
    await answer('taken');
    reply('changeUsername', 'exist');
    expect(told()).toBe(Lan.usernameTakenErr);
    expect(user.value.username).toBe('ann_b');
    void editUsername();
    expect(question().text).toBe('taken');
    await answer();
    void editUsername();
    expect(question().text).toBe('');
  });
});

it('name and note of an inviter are kept for the next start, also for the gateways in view', async () => {
  const entries = ['eve', 'joe'].map((name) => ({ name, username: name, userId: name, status: 'Accepted' as const }));
  saveOwners(entries);
  // With the second entry in view, the test can tell a change to the right entry from one to the
  // first.
  viewOwner(entries[1]);
  void editOwnerName();
  await answer(' Joe’s farm ');
  reply('changeOwnerName');
  saveOwnerNote(' Gate code 12 ');
  reply('updateOwnerNote');
  expect(owner.value).toMatchObject({ name: 'Joe’s farm', note: 'Gate code 12' });
  expect(readOwners()).toEqual([entries[0], owner.value]);

  // The array is emptied in place because the fixture goes on filling this same one.
  sent.splice(0);
  void editOwnerName();
  // Both texts equal the stored ones once trimmed, so nothing may be sent. Only the note reports
  // that it is saved.
  await answer('Joe’s farm ');
  saveOwnerNote('Gate code 12  ');
  expect([sent, told()]).toEqual([[], 'Saved!']);
});

it.each([
  ['', '', '', { currentPassword: Lan.isRequired, newPassword: Lan.isRequired, verifyPassword: Lan.isRequired }],
  ['old', '12345 ', '54321 ', { newPassword: Lan.minLen6, verifyPassword: Lan.minLen6 }],
  ['old', 'p'.repeat(31), 'secret', { newPassword: Lan.maxLen20.replace('20', '30') }],
  ['old', 'secret', 'Secret', { verifyPassword: Lan.passwordMismatch }],
  ['old', 'secret', 'secret ', {}],
])('a new password is checked field by field (%#)', (currentPassword, newPassword, verifyPassword, problems) => {
  // "12345 " fails with five characters left. In that row and the next, the two passwords also
  // differ, but no mismatch is reported while the new one has a fault of its own.
  const { errors, isRight } = passwordForm({ currentPassword, newPassword, verifyPassword });
  isRight();
  // The round trip through JSON drops the fields whose problem is undefined and leaves a plain
  // object.
  expect(JSON.parse(JSON.stringify(errors.value))).toEqual(problems);
});

it('sends the present password and the new one without the blanks around them, as the sign-in does', async () => {
  server.post.mockResolvedValueOnce({ message: 'Changed' });
  void editPassword();
  // This is the form that `editPassword` itself holds, so what is written into its fields is what
  // gets sent.
  const form = popUps.at(-1)!.props.form as ReturnType<typeof passwordForm>;
  Object.assign(form.fields, { currentPassword: 'secret ', newPassword: ' better', verifyPassword: 'better ' });
  await answer(true);
  const passwords = { currentPassword: 'secret', newPassword: 'better', verifyPassword: 'better' };
  expect(server.post).toHaveBeenCalledExactlyOnceWith('/users/password', expect.objectContaining(passwords));
  expect(told()).toBe('Changed');
});

describe('the business profile', () => {
  const business = { comn: 'Green', ctn: 'Kim', cte: 'kim@example.com', phone: '+44 20 794 (6)', country: 'GB' };
  const form = () => popUps.at(-1)!.props.form as ReturnType<typeof businessProfileForm>;

  it('comes back from the dialog as it went in, and is sent only when changed', async () => {
    user.value = { ...business, comw: 'https://green.example.com', buss: true, pf: true };
    void editBusinessProfile('Edit');
    // The stored number is split for the dialog, "+44" becoming the country code 44, and must be
    // joined again without a difference, or an untouched profile would count as changed.
    expect(form().fields).toMatchObject({ countryCode: '44', phone: '20 794 (6)' });
    expect(form().isRight()).toBe(true);
    await answer(true);
    expect(sent).toEqual([]);

    void editBusinessProfile('Edit');
    Object.assign(form().fields, { comw: '', cte: 'Office@Example.com ' });
    await answer(true);
    reply('changeBuss');
    // The emptied website is not among the values sent; afterwards it is undefined in the record
    // and empty text in the session.
    expect(sent[0].payload).toEqual({ userId: '', ...business, cte: 'office@example.com', pf: true });
    expect(user.value).toMatchObject({ comw: undefined, cte: 'office@example.com', phone: business.phone });
    expect([session.get('cte'), session.get('comw')]).toEqual(['office@example.com', '']);
  });

  it('makes an invitee a contractor from the next sign-in on', async () => {
    void editBusinessProfile('Add');
    expect(form().isRight()).toBe(false);
    Object.assign(form().fields, { ...business, name: ' Kim ', countryCode: '44', phone: '1' });
    await answer(true);
    expect(sent[0].payload).toEqual({ userId: '', ...business, phone: '+44 1', name: 'Kim' });
    reply('changeBuss');
    // The record already says contractor, but the session keeps the old role, so the running app
    // does not switch over midway.
    expect([user.value.buss, session.is('buss'), told()]).toEqual([true, false, Lan.editBussOk]);
  });
});
