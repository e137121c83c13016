import { allBut, type Refusals, to } from '../testing/refusals.ts';

const admins = ['root', 'admin', 'colleague', 'strangeAdmin'] as const;

export default {
  archiveGroup: { args: ['groupA'], refused: to(allBut(...admins), 403, 'archiveGroup - Unauthorized') },
  removeGame: { args: ['locationA'], refused: to(allBut(...admins), 403, 'removeGame - Unauthorized') },
} satisfies Refusals;
