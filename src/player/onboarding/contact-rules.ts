const withoutSeparators = (typed: string) => typed.replace(/[-+()]/g, '');

const isNumber = (text: string) => /^\s*(?:(?:\d+\.?\d*|\.\d+)(?:e\d+)?)?\s*$/i.test(text);

/** The digits of the longest phone numbers, with the "00" that may stand before them: a lost one makes another number. */
const mostDigits = 17;

/** Whether a text may be the beginning of a phone number. */
export function mayBePhoneNumber(typed: string): boolean {
  const digits = withoutSeparators(typed);
  return digits.length <= mostDigits && isNumber(digits);
}

/** A number without what people, and phones that fill in their owner's number, write between the digits. */
export function withoutGaps(typed: string): string {
  // Address books put hyphens of their own into numbers, and signs around them that nobody sees.
  const joined = typed.replace(/\s+(?=\S)|\/|\p{Cf}/gu, '').replace(/\p{Pd}/gu, '-');
  return joined.split('.').length > 2 ? joined.replaceAll('.', '') : joined;
}

export function isPhoneNumber(typed: string): boolean {
  const digits = withoutSeparators(typed);
  return digits.length >= 8 && isNumber(digits);
}
