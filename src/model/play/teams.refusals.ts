import { allBut, type Refusals, to } from '../testing/refusals.ts';

const leaders = ['host', 'leader'] as const;
const either = ['player', ...leaders] as const;
const anyPlayers = ['player', 'neighbour', 'strangePlayer'] as const;
const phone = { deviceId: 'phone' };
const point = { lat: 52, lng: 5 };
const position = { coords: { latitude: 52, longitude: 5 } };
const codeRefusal = [403, 'validateTeamPIN - unauthorized'] as const;

export default {
  createTeam: {
    args: ['groupA', { teamName: 'Foxes' }, null, 'en'],
    refused: to(allBut('player'), 403, 'createTeam - unauthorized'),
  },
  // Accounts that belong to the group may call it, the players' login too, and those that the group's owner made.
  createBatchTeams: {
    args: ['groupA', 'Team', 2, 4, '1234'],
    refused: to(allBut(), 403, 'createBatchTeams - unauthorized'),
  },
  checkTeamNameAvailable: {
    args: ['groupA', 'Foxes'],
    refused: to(allBut('player'), 403, 'checkTeamNameAvailable - unauthorized'),
  },
  validateTeamCode: { args: ['groupA', 'teamA', '1234', phone, true], refused: to(allBut('player'), ...codeRefusal) },
  validateActiveTeam: {
    args: ['teamA', 'groupA'],
    refused: to(allBut('player'), 403, 'validateTeam - user not in role group'),
  },
  setTeamLanguage: [
    { args: ['teamA', 'nl'], refused: to(allBut('player'), ...codeRefusal) },
    { args: ['gone', 'nl'], refused: to(allBut(...anyPlayers), ...codeRefusal) },
  ],
  setFieldForTeam: {
    args: ['teamA', 'email', 'b@team.example'],
    refused: to(allBut('player'), 403, 'setFieldForTeam - Unauthorized'),
  },

  findAllSupportDevices: {
    args: ['teamA', 'phone'],
    refused: to(allBut('player'), 403, 'findAllSupportDevices - Unauthorized'),
  },
  getCurrentMain: { args: ['teamA'], refused: to(allBut(...either), 403, 'getCurrentMain - Unauthorized') },
  logoutDevice: { args: ['teamA', 'phone'], refused: to(allBut('player'), 403, 'logoutDevice - Unauthorized') },
  switchMain: { args: ['teamA', null, phone], refused: to(allBut(...either), 403, 'switchMain - Unauthorized') },
  removeMain: { args: ['teamA'], refused: to(allBut(...either), 403, 'removeMain - Unauthorized') },
  setDeviceLanguage: { args: ['phone', 'nl'], refused: to(allBut(...anyPlayers), ...codeRefusal) },

  trackUser: { args: [position, 'teamA'], refused: to(allBut('player'), 403, 'Track - Unauthorized') },
  placeUserLatLngEvent: {
    args: ['teamA', 'triggerA', 'spot', point],
    refused: to(allBut('player'), 403, 'placeUserLatLngEvent - Unauthorized'),
  },
  moveLocation: {
    args: ['groupA', null, 'triggerA', point],
    refused: to(allBut(...leaders), 403, 'moveLocation - Unauthorized'),
  },
  placeRandomEvents: [
    {
      args: ['groupA', position, true, 'group'],
      refused: to(allBut(...leaders), 403, 'placeRandomEvents - Unauthorized'),
    },
    {
      args: ['teamA', position, true, 'team'],
      refused: to(allBut(...leaders), 403, 'placeRandomEvents - Unauthorized'),
    },
  ],
  removeMapOverlay: { args: ['teamA'], refused: to(allBut('player'), 403, 'removeMapOverlay - Unauthorized') },

  insertUpload: [
    { args: [{}, 'groupA', null], refused: to(allBut(), 403, 'Invalid request') },
    {
      args: [{ path: 'user-generated/photos/groupA/a.jpg' }, 'groupA', 'teamA'],
      refused: to(allBut(...either), 403, 'insertUpload - Unauthorized'),
    },
    {
      args: [{ path: 'user-generated/photos/groupB/a.jpg' }, 'groupA', 'teamA'],
      refused: to(either, 403, 'Invalid request'),
    },
    {
      args: [{ path: 'user-generated/photos/groupA/a.jpg' }, 'groupA', 'strangeA'],
      refused: to(either, 403, 'insertUpload - Unauthorized'),
    },
  ],
} satisfies Refusals;
