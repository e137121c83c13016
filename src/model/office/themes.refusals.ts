import { allBut, type Refusals, to } from '../testing/refusals.ts';

const admins = ['root', 'admin', 'colleague', 'strangeAdmin'] as const;
const record = { name: 'Blue' };

export default {
  createTheme: { args: [record], refused: to(allBut(...admins), 403, 'theme create - Unauthorized') },
  updateTheme: {
    args: ['themeA', record],
    refused: {
      ...to(allBut('root', 'admin'), 403, 'theme update - Unauthorized'),
      ...to(['strangeAdmin'], 404, 'No Theme found for given ID'),
    },
  },
  removeTheme: {
    args: ['themeA'],
    refused: {
      ...to(allBut('root', 'admin'), 403, 'theme remove - Unauthorized'),
      ...to(['strangeAdmin'], 404, 'No Theme found for given ID'),
    },
  },
  getTheme: { args: ['themeA'], refused: {} },
  duplicateTheme: {
    args: ['themeA', 'en'],
    refused: {
      ...to(allBut(...admins), 422, 'addGameType - Unauthorized'),
      ...to(['strangeAdmin'], 404, 'No Theme found for given ID'),
    },
  },
} satisfies Refusals;
