const withoutSeparators = (typed: string) => typed.replace(/[-+()]/g, '');

const isNumber = (text: string) => /^\s*(?:(?:\d+\.?\d*|\.\d+)(?:e\d+)?)?\s*$/i.test(text);

/** Whether a phone number may become this while somebody types it. */
export function mayBePhoneNumber(typed: string): boolean {
  const digits = withoutSeparators(typed);
  return digits.length <= 12 && isNumber(digits);
}

/** People, and phones that fill in their owner's number, write blanks between the digits. They aren't kept. */
export const withoutInnerBlanks = (typed: string) => typed.replace(/\s+(?=\S)/g, '');

export function isPhoneNumber(typed: string): boolean {
  const digits = withoutSeparators(typed);
  return digits.length >= 8 && isNumber(digits);
}
