import { text } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';
import type { PrepaidTransaction } from './billing.ts';

/** The groups that were paid for when they were made, in a month ("MMM YYYY"). */
export const getPrepaidTransactions = serverOperation(
  'getPrepaidTransactions',
  [text(1, 20)],
  answers<Omit<PrepaidTransaction, 'partition'>[]>(),
);
