import { allBut, type Refusals, to } from '../testing/refusals.ts';

const strangers = ['strangeAdmin', 'strangeLeader', 'strangePlayer'] as const;
const authors = ['root', 'admin', 'colleague', 'strangeAdmin'] as const;
const notOwners = allBut('root', 'admin');

const record = { gameTypeName: { en: 'Harbour' }, genericProperties: {} };
const notOwner = 'Unauthorized - not your application';
const notFound = 'Unauthorized action - GameType / GameTypeEvent not found or you are not authorized to edit it';

const mail = { gameTypeSendScoresFromEmail: 'default', gameTypeSendScoresTo: 'participants' };

export default {
  addGameType: [
    { args: [record], refused: to(allBut(...authors), 422, 'addGameType - Unauthorized') },
    {
      args: [{ ...record, gameTypePublic: true }],
      refused: to(['admin'], 302, 'Unauthorized update public state of application'),
    },
  ],
  updateGameType: {
    args: ['typeA', record],
    refused: { ...to(notOwners, 302, notOwner), ...to(strangers, 404, 'No application found for given ID') },
  },
  updateGameTypeOverlayImage: { args: ['typeA', { url: 'x' }], refused: to(notOwners, 403, notFound) },
  removeGameTypeOverlayImage: { args: ['typeA'], refused: to(notOwners, 403, notFound) },
  removeGameType: { args: ['typeA'], refused: to(notOwners, 302, notOwner) },
  removeGameTypePlayerIcon: { args: ['typeA'], refused: to(notOwners, 302, notOwner) },
  updateGameTypeEmailDetails: {
    args: ['typeA', mail],
    refused: {
      ...to(notOwners, 302, notOwner),
      ...to(strangers, 403, 'Save the Application before applying Email details'),
    },
  },
  getFromInfo: { args: ['trovel'], refused: to(allBut(...authors), 403, 'getFromInfo - Unauthorized') },

  duplicateGameType: [
    {
      args: ['typeA', 'en'],
      refused: {
        ...to(allBut(...authors), 422, 'duplicateGameType - Unauthorized'),
        ...to(['strangeAdmin'], 404, 'No application found for given ID'),
      },
    },
    {
      args: ['typeA', 'en', null, false, true],
      refused: to(['admin'], 422, 'duplicateGameType Games - Unauthorized'),
    },
    { args: ['typeA', 'en', 'bolt'], refused: to(['root'], 400, 'Cannot duplicate for non-owning user') },
  ],
  duplicateEventsListForGameType: {
    args: ['typeA', []],
    refused: to(notOwners, 403, 'Unauthorized action - GameType not found or you are not authorized to edit it'),
  },
  importGameType: { args: ['{}'], refused: to(allBut(), 403, 'Invalid import file') },
} satisfies Refusals;
