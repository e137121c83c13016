import { allBut, type Refusals, to } from '../testing/refusals.ts';

const notAuthors = to(allBut('root', 'admin', 'colleague', 'strangeAdmin'), 403, 'Unauthorized upload');
const notPlayers = to(allBut('player', 'host', 'leader'), 403, 'Unauthorized upload');
const file = (type: string) => ({ id: 'file', name: 'flag.png', type, size: 9 });

export default {
  requestUpload: [
    { args: ['uploadIcon', file('image/png'), {}], refused: notAuthors },
    {
      args: ['uploadIcon', file('image/png'), { folder: 'typeA' }],
      refused: to(['colleague', 'strangeAdmin'], 403, 'Unauthorized upload'),
    },
    { args: ['uploadContent', file('image/png'), { gameTypeId: 'typeA' }], refused: notAuthors },
    { args: ['uploadSound', file('audio/mpeg'), { gameId: 'locationA' }], refused: notAuthors },
    { args: ['uploadGPX', file(''), { gameId: 'locationA' }], refused: notAuthors },
    { args: ['uploadARImage', file('text/mind'), { type: 'mindFile' }], refused: notAuthors },
    { args: ['uploadVRImage', file('image/png')], refused: notAuthors },
    { args: ['uploadGame', file('application/json')], refused: to(allBut('root'), 403, 'Unauthorized upload') },
    { args: ['uploadPhoto', file('image/png'), { groupId: 'groupA' }], refused: notPlayers },
    { args: ['uploadVideo', file('video/mp4'), { groupId: 'groupA' }], refused: notPlayers },
  ],
} satisfies Refusals;
