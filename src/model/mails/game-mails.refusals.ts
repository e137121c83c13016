/*
 * Pairs each mail operation with sample arguments and the callers it must turn away with 403:
 * leaders and hosts may send one, not all.
 */
import { allBut, type Refusals, to } from '../testing/refusals.ts';

const admins = ['root', 'admin', 'colleague'] as const;

export default {
  sendMailWithGameData: {
    args: ['groupA', 'teamA', null, 'anne@example.com'],
    refused: to(allBut(...admins, 'leader', 'host'), 403, 'sendMailWithGameData - Unauthorized'),
  },
  sendMailWithGameDataToAll: {
    args: ['groupA', true],
    refused: to(allBut(...admins), 403, 'sendMailWithGameDataToAll - Unauthorized'),
  },
} satisfies Refusals;
