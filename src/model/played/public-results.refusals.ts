import { allBut, type Refusals, to } from '../testing/refusals.ts';

export default {
  getDataFromToken: { args: ['wrong'], refused: to(allBut(), 404, 'There are no results behind this link') },
} satisfies Refusals;
