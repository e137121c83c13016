import { allBut, type Refusals, to } from '../testing/refusals.ts';

export default {
  checkCreditExceeded: { args: [], refused: {} },
  addRootCredits: { args: [5, 'adminA'], refused: to(allBut('root'), 403, 'addRootCredits - Unauthorized') },
  removeTeamUsage: { args: ['usage', 'teamA'], refused: to(allBut('root'), 403, 'removeTeamUsage - Unauthorized') },
} satisfies Refusals;
