/*
 * Checks which message each badly filled field of a business profile gets, and what is sent for a
 * good one.
 */
import { expect, it } from 'vitest';
import { Lan } from '@/services/texts';
import { checkBusiness, noBusiness, sentBusiness, type BusinessFields } from './business-profile';

/**
 * Valid as a whole, blanks included, so that a case which replaces one field can only fail by that
 * field.
 */
const business: BusinessFields = {
  ...noBusiness,
  comn: ' Green Thumb ',
  ctn: 'Kim',
  countryCode: ' 1234 ',
  phone: ' (020) 79-46 ',
  cte: 'Kim@Example.com ',
  country: 'GB',
};

it.each([
  ['comn', ` ${'n'.repeat(100)} `, undefined],
  ['comn', 'n'.repeat(101), Lan.emailTooLong],
  ['comn', '  ', Lan.isRequired],
  ['comw', '', undefined],
  ['comw', ' https://ab ', undefined],
  ['comw', 'example.com', Lan.invalidUrl],
  ['comw', `https://${'w'.repeat(93)}`, Lan.emailTooLong],
  ['countryCode', '12345', Lan.phoneErr2],
  ['countryCode', '+44', Lan.phoneErr2],
  ['countryCode', ' ', Lan.phoneErr1],
  ['phone', '+44 20', Lan.phoneErr3],
  ['phone', '1'.repeat(21), Lan.phoneErr3],
  ['area', 'a'.repeat(101), Lan.emailTooLong],
  ['country', '', Lan.isRequired],
] as const)('a business profile with %s "%s"', (field, text, problem) => {
  const problems = checkBusiness({ ...business, [field]: text });
  expect(Object.entries(problems).filter(([, found]) => found)).toEqual(problem ? [[field, problem]] : []);
});

it('is sent without blanks, and without what was not given', () => {
  // The round trip through JSON drops undefined fields, so `comw`, `area` and `pf` must be missing
  // here.
  expect(JSON.parse(JSON.stringify(sentBusiness(business)))).toEqual({
    comn: 'Green Thumb',
    ctn: 'Kim',
    cte: 'kim@example.com',
    phone: '+1234 (020) 79-46',
    country: 'GB',
  });
  // False is a decision of the user and must survive, unlike undefined.
  expect(sentBusiness({ ...business, pf: false }).pf).toBe(false);
});
