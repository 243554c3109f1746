/*
 * Checks the typed details of a business and turns them into the record for the server.
 * `checkBusiness` gives a message, or undefined, for each field it checks; `sentBusiness` checks
 * nothing itself, so it should get only fields that have passed. Both trim for themselves and
 * leave the typed fields unchanged, so a form can keep showing what the user wrote.
 */
import type { Problems } from '@/app/input/checked-form';
import { checkEmail, checkGiven, sentEmail } from '@/app/input/checks';
import { hasPhoneShape, isAllDigits, isValidUrl } from '@/app/values/text-shapes';
import type { BusinessProfile } from '@/protocol/users';
import { Lan } from '@/services/texts';

/** What a contractor shows of the business, as it is typed. */
export interface BusinessFields {
  comn: string;
  comw: string;
  ctn: string;
  /** The calling code, without its "+". */
  countryCode: string;
  phone: string;
  cte: string;
  area: string;
  country: string;
  /** Undefined until the user decides. */
  pf?: boolean;
}

/**
 * One object for all importers, so copy it, as in `{ ...noBusiness }`, before filling in a field.
 */
export const noBusiness: BusinessFields = {
  comn: '',
  comw: '',
  ctn: '',
  countryCode: '',
  phone: '',
  cte: '',
  area: '',
  country: '',
  pf: undefined,
};

/**
 * With `??` the second check counts only if the first found nothing, so a field gets one message
 * at most. `pf` has no check: undecided is allowed.
 */
export const checkBusiness = (typed: BusinessFields): Problems<BusinessFields> => ({
  comn: checkGiven(typed.comn) ?? checkLength(typed.comn),
  comw: checkWebSite(typed.comw.trim()),
  ctn: checkGiven(typed.ctn) ?? checkLength(typed.ctn),
  countryCode: checkCallingCode(typed.countryCode.trim()),
  phone: checkPhone(typed.phone.trim()),
  cte: checkEmail(typed.cte),
  area: checkLength(typed.area),
  country: checkGiven(typed.country),
});

/** The profile as the server takes it, without the optional fields that are empty. */
export const sentBusiness = (typed: BusinessFields): BusinessProfile => ({
  comn: typed.comn.trim(),
  comw: typed.comw.trim() || undefined,
  ctn: typed.ctn.trim(),
  cte: sentEmail(typed.cte),
  phone: `+${typed.countryCode.trim()} ${typed.phone.trim()}`,
  area: typed.area.trim() || undefined,
  country: typed.country,
  pf: typed.pf,
});

const checkLength = (text: string): string | undefined => (text.trim().length > 100 ? Lan.emailTooLong : undefined);

/**
 * The web site is optional, so an empty one passes. One that is both malformed and too long is
 * reported as malformed.
 */
const checkWebSite = (address: string): string | undefined =>
  !address || isValidUrl(address) ? checkLength(address) : Lan.invalidUrl;

/**
 * "+44" is refused because `sentBusiness` puts the "+" in front itself: "1234" is sent as "+1234".
 */
function checkCallingCode(code: string): string | undefined {
  if (!code) return Lan.phoneErr1;
  return code.length <= 4 && isAllDigits(code) ? undefined : Lan.phoneErr2;
}

/**
 * The 20 characters include blanks, brackets and dashes, but not the calling code, which has its
 * own field.
 */
const checkPhone = (phone: string): string | undefined =>
  checkGiven(phone) ?? (phone.length <= 20 && hasPhoneShape(phone) ? undefined : Lan.phoneErr3);
