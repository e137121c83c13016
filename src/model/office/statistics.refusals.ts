import { allBut, type Refusals, to } from '../testing/refusals.ts';

const admins = ['root', 'admin', 'colleague', 'strangeAdmin'] as const;

export default {
  getPrepaidTransactions: {
    args: ['May 2027'],
    refused: to(allBut(...admins), 403, 'getPrepaidTransactions - Unauthorized'),
  },
} satisfies Refusals;
