import { expect, it } from 'vitest';
import { Lan } from '@/services/texts';
import * as checks from './checks';

const { checkEmail, checkGatewayId, checkName, checkPassword, checkSameEmail, checkSamePassword, checkUsername } =
  checks;

it.each([
  [checkUsername('   '), Lan.isRequired],
  [checkUsername(' ann_1 '), undefined],
  [checkUsername(' ann '), Lan.minLen5],
  [checkUsername('a'.repeat(21)), Lan.maxLen20],
  [checkUsername('ann-1'), Lan.invalidChars],
  [checkPassword(' 12345 '), Lan.minLen6],
  [checkPassword(` ${'p'.repeat(30)} `), undefined],
  [checkPassword('p'.repeat(31)), 'MAXIMUM LENGTH OF THIS FIELD IS 30 CHARACTERS!'],
  [checkSamePassword('secret ', ' secret'), undefined],
  [checkSamePassword('Secret', 'secret'), Lan.passwordMismatch],
  [checkEmail(` ${'a'.repeat(88)}@example.com `), undefined],
  [checkEmail(`${'a'.repeat(89)}@example.com`), Lan.emailTooLong],
  [checkEmail('ann@example'), Lan.invalidEmail],
  [checkSameEmail(' Ann@example.com', 'ann@Example.com'), undefined],
  [checkSameEmail('bob@example.com', 'ann@example.com'), Lan.emailNotMatch],
  [checkName('n'.repeat(50)), undefined],
  [checkName('n'.repeat(51)), Lan.maxLen50],
  [checkGatewayId(' '), Lan.isRequired],
  [checkGatewayId(' 1234-5678-9ABC-DEF0-4D2E '), undefined],
  [checkGatewayId('1234-5678-9ABC-DEF0-4D2O'), Lan.invalidGId],
])('a field is judged as it is sent (%#)', (problem, expected) => {
  expect(problem).toBe(expected);
});
