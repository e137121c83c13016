const withoutSeparators = (typed: string) => typed.replace(/[-+()]/g, '');

const isNumber = (text: string) => /^\s*(?:(?:\d+\.?\d*|\.\d+)(?:e\d+)?)?\s*$/i.test(text);

/** The digits of the longest phone numbers, with the "00" that may stand before them: a lost one makes another number. */
const mostDigits = 17;

/** Whether a text may be the beginning of a phone number. */
export function mayBePhoneNumber(typed: string): boolean {
  const digits = withoutSeparators(typed);
  return digits.length <= mostDigits && isNumber(digits);
}

/** A number without the blanks that people, and phones that fill in their owner's number, write between the digits. */
export const withoutInnerBlanks = (typed: string) => typed.replace(/\s+(?=\S)/g, '');

export function isPhoneNumber(typed: string): boolean {
  const digits = withoutSeparators(typed);
  return digits.length >= 8 && isNumber(digits);
}
