import { allBut, type Refusals, to } from '../testing/refusals.ts';

const players = ['player', 'host', 'leader'] as const;
const leaders = ['host', 'leader'] as const;
const team = { teamId: 'teamA', groupId: 'groupA' };
const text = { message: 'Hello' };
const unknown = ['nobody', 'root', 'admin', 'colleague', 'api', 'strangeAdmin'] as const;

export default {
  handleEventTriggered: {
    args: ['groupA', 'teamA', 'triggerA'],
    refused: to(allBut(...players), 403, 'handleEventTriggered - Unauthorized'),
  },
  handleEventTriggeredBulk: {
    args: ['groupA', 'triggerA'],
    refused: to(allBut(...leaders), 403, 'handleEventTriggeredBulk - Unauthorized'),
  },
  startEventStepTimerForTeam: {
    args: ['teamA', 'triggerA', null, 1],
    refused: to(allBut('player'), 403, 'startEventStepTimerForTeam - unauthorized'),
  },
  createAlert: {
    args: [text, 'teamA', 'groupA'],
    refused: to(allBut(...leaders), 403, 'createAlert - Unauthorized'),
  },
  getLatestAlert: { args: ['teamA', null], refused: to(allBut(...players), 403, 'getLatestAlert - Unauthorized') },
  deactivateAlert: { args: ['alertA'], refused: to(unknown, 403, 'handleEventTriggered - Unauthorized') },
  deactivateAlerts: { args: [['alertA']], refused: to(unknown, 403, 'handleEventTriggered - Unauthorized') },
  createMessage: [
    {
      args: [text, 'host', team],
      refused: {
        ...to(unknown, 403, 'createMessage - Unauthorized'),
        ...to(['player', 'neighbour', 'strangePlayer', 'strangeLeader'], 403, 'You are not authorized to send message'),
      },
    },
    {
      args: [text, team, 'host', 'TeamToHost'],
      refused: {
        ...to(['host'], 403, 'createMessage - Unauthorized'),
        ...to(['neighbour', 'strangePlayer', 'strangeLeader'], 403, 'You are not authorized to send message'),
      },
    },
    { args: [text, 'host', 'host', 'TeamToHost'], refused: to(['player'], 403, 'Invalid sender') },
    {
      args: [{ ...text, image: { baseUrl: 'http://', path: 'a.png' } }, team, 'host', 'TeamToHost'],
      refused: to(['player'], 400, 'Invalid argument 1'),
    },
    {
      args: [{ ...text, unknown: 'x'.repeat(100_000) }, team, 'host', 'TeamToHost'],
      refused: to(['player'], 400, 'Invalid argument 1'),
    },
    { args: [text, team, team, 'TeamToHost'], refused: to(['player'], 403, 'Invalid recipient') },
    { args: [text, team, team, 'Group'], refused: to(['player'], 500, 'Not supported message type (yet)') },
    {
      args: [text, { teamId: 'teamB', groupId: 'groupA' }, 'host', 'TeamToHost'],
      refused: to(['player'], 403, 'You are not authorized to send message'),
    },
  ],
  setMessageReadStatus: {
    args: ['messageA', 'read'],
    refused: to(unknown, 403, 'setMessageReadStatus - Unauthorized'),
  },
} satisfies Refusals;
