/*
 * Lists, for calls that change triggers and properties, the arguments to send and the refusal that
 * each kind of caller should get. The entries are put together from shared groups of callers by
 * spreading, so their order counts: where groups overlap, the later one replaces the earlier.
 * Status and message together show which check stopped the caller: role, existence or ownership.
 */
import { allBut, type Refusals, to } from '../testing/refusals.ts';

const strangers = ['strangeAdmin', 'strangeLeader', 'strangePlayer'] as const;
const notAdmins = allBut('root', 'admin', 'colleague', 'strangeAdmin');
const notOwners = allBut('root', 'admin');
/**
 * The words with which requireOwnElements refuses; a change of the text there belongs here, too.
 */
const notOwner = 'Unauthorized action - GameType not found or you are not authorized to edit it';
const noTrigger = to(strangers, 404, 'No event found for given ID triggerA');
const noProperty = to(strangers, 404, 'No property found for given ID scoreA');

const trigger = { gameTypeId: 'typeA', eventType: 'qrcode', eventName: { en: 'Gate' } };
const property = {
  gameTypeId: 'typeA',
  propertyType: 'number',
  propertyAppliesTo: 'player',
  propertyName: { en: 'Coins' },
};

/**
 * The strangers come last on purpose: strangeLeader and strangePlayer are among notAdmins as well,
 * but should be told 404 and not 403, as the trigger isn't found for them.
 */
const ofTrigger = {
  ...to(notAdmins, 403, 'updateGameTypeEvent - Unauthorized'),
  ...to(['colleague'], 403, notOwner),
  ...noTrigger,
};

/**
 * Changes of sequence have no 404: strangeAdmin passes the check of roles there and is refused
 * like the colleague, for lack of ownership.
 */
export default {
  addGameTypeEvent: { args: [trigger], refused: to(notOwners, 403, notOwner) },
  updateGameTypeEvent: { args: ['triggerA', trigger], refused: ofTrigger },
  switchTimerToBlankEvent: { args: ['triggerA'], refused: ofTrigger },
  removeGameTypeEvent: {
    args: ['triggerA'],
    refused: {
      ...to(notOwners, 403, 'Unauthorized action - GameType not found or you are not authorized to remove it'),
      ...noTrigger,
    },
  },
  changeGameTypeEventSequence: {
    args: [['triggerA']],
    refused: {
      ...to(notAdmins, 403, 'Unauthorized sequence update - Trigger'),
      ...to(['colleague', 'strangeAdmin'], 403, notOwner),
    },
  },

  addGameTypeProperty: { args: [property], refused: to(notOwners, 403, notOwner) },
  updateGameTypeProperty: {
    args: ['scoreA', property],
    refused: {
      ...to(notAdmins, 403, 'updateGameTypeProperty - Unauthorized'),
      ...to(['colleague'], 302, 'Unauthorized - not your location'),
      ...noProperty,
    },
  },
  removeGameTypeProperty: {
    args: ['scoreA'],
    refused: {
      ...to(notOwners, 403, 'Unauthorized action - GameType not found or you are not authorized to remove from it'),
      ...noProperty,
    },
  },
  changeGameTypePropertySequence: {
    args: [['scoreA']],
    refused: {
      ...to(notAdmins, 403, 'Unauthorized sequence update - Property'),
      ...to(['colleague', 'strangeAdmin'], 403, notOwner),
    },
  },
} satisfies Refusals;
