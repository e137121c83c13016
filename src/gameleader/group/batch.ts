import { pincodeValidator } from '#core/patterns.ts';

/** The form for several new teams. */
export interface Batch {
  /** The beginning of the teams' names, before their number. */
  prefix: string;
  amount: string;
  /** Players in each team. */
  teamSize: string;
  /** The PIN of all of them. */
  pinCode: string;
  /** Each team gets a PIN of its own instead. */
  random: boolean;
  /** Each team gets a code to come in with. */
  accessCode: boolean;
}

/** The fields that are still empty, or hold no PIN. */
export function missingIn({ pinCode, random, ...texts }: Batch): ('prefix' | 'amount' | 'teamSize' | 'pinCode')[] {
  const empty = (['prefix', 'amount', 'teamSize'] as const).filter(name => texts[name] === '');
  const hasPin = random || (pinCode.length === 4 && pincodeValidator(pinCode));
  return hasPin ? empty : [...empty, 'pinCode'];
}
