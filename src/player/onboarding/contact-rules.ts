const run = String.raw`[^\s@"\\<>()[\].,;:]+`;
const localPart = String.raw`(?:${run}(?:\.${run})*|".+")`;
const domain = String.raw`(?:\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-z\d-]+\.)+[a-z]{2,})`;
const address = new RegExp(`^${localPart}@${domain}$`, 'i');

export const isEmailAddress = (typed: string): boolean => address.test(typed);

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
