import { allBut, type Refusals, to } from '../testing/refusals.ts';

const admins = ['root', 'admin', 'colleague', 'strangeAdmin'] as const;
const makers = [...admins, 'api'] as const;
const group = { gameId: 'locationA', groupName: 'Tour', groupGameDate: '01-05-2999', groupLanguages: ['en'] };
const noOne = { refused: {} };

export default {
  addGroup: {
    args: [group],
    refused: {
      ...to(allBut(...makers), 403, 'addGroup - Unauthorized'),
      ...to(['strangeAdmin'], 422, 'Invalid location ID'),
    },
  },
  addGroupsBatch: {
    args: [group, 1],
    refused: {
      ...to(allBut(...makers), 403, 'addGroup - Unauthorized'),
      ...to(['strangeAdmin'], 422, 'Invalid location ID'),
    },
  },
  updateGroup: {
    args: [{ ...group, groupName: 'groupA', groupId: 'groupA' }],
    refused: {
      ...to(allBut(...admins), 403, 'updateGroup - Unauthorized'),
      ...to(['strangeAdmin'], 302, 'No group found to update - invalid ID'),
    },
  },
  toggleGroupLock: { args: ['groupA'], refused: to(allBut('leader', 'host'), 403, 'lockGroup - Unauthorized') },
  removeGroupIcon: { args: ['groupA'], refused: to(allBut(...admins), 403, 'removeGroupIcon - Unauthorized') },
  createEasyAccessToken: { args: ['WRONG1'], refused: to(allBut(), 404, 'This code opens no game') },
  wayBack: { args: ['teamA'], ...noOne },
  createGroupToken: [
    { args: ['WRONG'], refused: to(allBut(), 404, 'There is no game with this code') },
    // Only games that visitors opened are joined by their names.
    { args: ['playerA'], refused: to(['nobody', 'strangePlayer'], 404, 'There is no game with this code') },
  ],
  createLobbyGroup: { args: ['locationA'], refused: to(allBut(), 403, 'addLobbyGroup - Unauthorized') },
  getLobbyLocationData: { args: [], ...noOne },
  getUserRoles: { args: [], ...noOne },
  getGroupForUser: { args: [], ...noOne },
  getGroupForHost: { args: [], ...noOne },
  updateRequired: { args: [1], ...noOne },
} satisfies Refusals;
