/*
 * Checks that `offer` leaves a typed name alone, and that `who` adds the kept password only for
 * the user it belongs to.
 */
import { expect, it } from 'vitest';
import { signInForm } from './sign-in-form';

it.each([
  ['', { username: 'ada', password: 'kept', invitee: true }],
  ['bo', { username: 'bo', password: '', invitee: false }],
])('a kept sign-in that is read late fills an empty form only: "%s" was typed', (typed, who) => {
  const form = signInForm();
  form.fields.username = typed;
  form.offer({ username: 'ada', password: 'kept', invitee: true });
  expect(form.who()).toEqual(who);
});
