import { allBut, type Refusals, to } from '../testing/refusals.ts';

const admins = ['root', 'admin', 'colleague', 'strangeAdmin'] as const;
const setting = { gameId: 'locationA' };
const noLocation = to(['strangeAdmin'], 404, 'No Location found for given ID');

const notAdmins = (what: string) => to(allBut(...admins), 403, `${what} - Unauthorized`);

export default {
  findGameSettings: { args: [], refused: notAdmins('Find GameSettings') },
  findGameSettingsById: { args: ['locationA'], refused: { ...notAdmins('Find GameSettings'), ...noLocation } },
  addGameSetting: { args: [setting], refused: { ...notAdmins('Find GameSettings'), ...noLocation } },
  updateGameSetting: { args: [setting, 'settingA'], refused: { ...notAdmins('Find GameSettings'), ...noLocation } },
  removeGameSetting: { args: ['settingA'], refused: notAdmins('Remove GameSettings') },
  duplicateGameSetting: {
    args: ['settingA'],
    refused: {
      ...notAdmins('Duplicate GameSettings'),
      ...to(['strangeAdmin'], 404, 'No GameSettings found for given ID'),
    },
  },
  getBokunUrl: {
    args: ['https://games.example'],
    refused: to(allBut(), "You can't perform this action right now!", ''),
  },
  confirmBokunOauth: { args: [{ domain: 'acme' }], refused: to(allBut(), 'No settings found!', '') },
  fetchBokunExperiences: { args: ['acme'], refused: to(allBut(), 403, 'fetchBokunExperiences - Unauthorized') },
  getPostmarkSettings: { args: ['default'], refused: notAdmins('getPostmarkSettings') },
  fetchAllPostmarkTemplates: { args: ['default'], refused: notAdmins('fetchAllPostmarkTemplates') },
} satisfies Refusals;
