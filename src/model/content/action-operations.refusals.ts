/*
 * Lists who is refused by the operations on actions, with which code and message, next to the
 * arguments of the call. The two shared sets, one for a game type's action and one for its copies,
 * also serve the media operations. Where sets are merged, the later spread wins for a user named
 * in both.
 */
import { allBut, type Refusals, to } from '../testing/refusals.ts';

const notEditable = 'Unauthorized action - GameType / GameTypeEvent not found or you are not authorized to edit it';
/**
 * In notOwners these get a 404 over the general 403, so they learn no more than that the action
 * wasn't found. For copies strangeAdmin alone gets the 404.
 */
const strangers = ['strangeAdmin', 'strangeLeader', 'strangePlayer'] as const;

/** Refused by operations on a game type's action: everybody but its owner and the operator's staff. */
export const notOwners = {
  ...to(allBut('root', 'admin'), 403, notEditable),
  ...to(strangers, 404, 'No action found for given ID questionA'),
};

/** Refused by operations on a copy: everybody but admins, and the admins of other customers. */
export const notAdmins = (name: string) => ({
  ...to(allBut('root', 'admin', 'colleague'), 403, `${name} - Unauthorized`),
  ...to(['strangeAdmin'], 404, 'No action found for given ID questionA'),
});

const action = { actionType: 'stopgame', gameTypeId: 'typeA', gameTypeEventId: 'triggerA' };
const form = { genericProperties: {} };

/**
 * Changing the sequence has two messages: colleague and strangeAdmin get notEditable in place of
 * the general one. Updating an action uses notOwners, whereas adding, removing and duplicating
 * answer strangers with the plain 403.
 */
export default {
  addGameTypeEventAction: { args: [action], refused: to(allBut('root', 'admin'), 403, notEditable) },
  updateGameTypeEventAction: { args: ['questionA', form, 'askopenquestion'], refused: notOwners },
  changeGameTypeEventActionSequence: {
    args: [['questionA']],
    refused: {
      ...to(allBut('root', 'admin'), 403, 'Unauthorized sequence update - Action'),
      ...to(['colleague', 'strangeAdmin'], 403, notEditable),
    },
  },
  removeGameTypeEventAction: { args: ['questionA'], refused: to(allBut('root', 'admin'), 403, notEditable) },
  removeActionsForEvent: { args: ['triggerA'], refused: to(allBut('root', 'admin'), 403, notEditable) },
  duplicateGameTypeEventAction: {
    args: ['typeA', 'questionA', ['triggerA']],
    refused: to(
      allBut('root', 'admin'),
      403,
      'Unauthorized action - GameType not found or you are not authorized to edit it',
    ),
  },
  updateGameAction: { args: ['locationA', 'questionA', form], refused: notAdmins('updateGameAction') },
  updateGroupGameAction: { args: ['groupA', 'questionA', form], refused: notAdmins('updateGroupGameAction') },
} satisfies Refusals;
