import { allBut, type Refusals, to } from '../testing/refusals.ts';

const admins = ['root', 'admin', 'colleague', 'strangeAdmin'] as const;
const noType = to(['strangeAdmin'], 404, 'No application found for given ID');
const fields = [{ type: 'actions', attributes: ['question'] }];

export default {
  pushGameElements: {
    args: [fields, ['locationA'], 'typeA', null, true],
    refused: { ...to(allBut(...admins), 403, 'pushGameElements - Unauthorized'), ...noType },
  },
  checkPushUpdatesAvailable: [
    {
      args: ['all', 'typeA', false],
      refused: { ...to(allBut(...admins), 403, 'checkPushUpdatesAvailable - Unauthorized'), ...noType },
    },
    {
      args: ['singleAction', 'questionA', true],
      refused: to(['strangeAdmin'], 404, 'No action found for given ID questionA'),
    },
  ],
} satisfies Refusals;
