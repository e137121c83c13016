const withoutSeparators = (typed: string) => typed.replace(/[-+()]/g, '');

const isNumber = (text: string) => /^\s*(?:(?:\d+\.?\d*|\.\d+)(?:e\d+)?)?\s*$/i.test(text);

/** Whether a phone number may become this while somebody types it. */
export function mayBePhoneNumber(typed: string): boolean {
  const digits = withoutSeparators(typed);
  return digits.length <= 12 && isNumber(digits);
}

export function isPhoneNumber(typed: string): boolean {
  const digits = withoutSeparators(typed);
  return digits.length >= 8 && isNumber(digits);
}
