import { id, orNothing, text } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';
import type { PrepaidTransaction } from './billing.ts';

/**
 * The groups that were paid for when they were made, in a month ("MMM YYYY"): all, or those of one billing tag, or the
 * "untagged". The staff may name a customer.
 */
export const getPrepaidTransactions = serverOperation(
  'getPrepaidTransactions',
  [text(1, 20), orNothing(id), orNothing(text(1, 100))],
  answers<Omit<PrepaidTransaction, 'partition' | 'isBilledByMonth'>[]>(),
);
