import { pincodeValidator } from '#core/patterns.ts';

/** What a game leader fills in to make several teams. */
export interface Batch {
  /** The teams are called after it, with their number behind. */
  prefix: string;
  amount: string;
  /** Players in each team. */
  teamSize: string;
  /** The PIN of all of them. */
  pinCode: string;
  /** Each gets a PIN of its own instead. */
  random: boolean;
  /** Each gets a code to come in with. */
  accessCode: boolean;
}

/** What is still missing, or no PIN. */
export function missingIn({ pinCode, random, ...texts }: Batch): ('prefix' | 'amount' | 'teamSize' | 'pinCode')[] {
  const empty = (['prefix', 'amount', 'teamSize'] as const).filter(name => texts[name] === '');
  const hasPin = random || (pinCode.length === 4 && pincodeValidator(pinCode));
  return hasPin ? empty : [...empty, 'pinCode'];
}
