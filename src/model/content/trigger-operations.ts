/*
 * Lets authors add, change, convert, remove and reorder the triggers of a game. The rules for
 * single settings come first; the input schemas of the operations and the stored shapes in
 * triggerFields are both made from them. Each operation then checks existence, role, ownership and
 * the rules that span several fields or actions, and writes only after these have passed. Tied
 * pairs run through all of it: adding stores two triggers, saving carries the tie over, removing
 * takes both, and reordering can keep them together.
 */
import { compareStructural } from 'mobx';
import { z } from 'zod';
import { refused, told } from '#core/i18n/refusals.ts';
import { mergedRecord } from '#core/merging.ts';
import { id, flag as isSet, orNothing } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { Call } from '#platform/shared/operation.ts';
import { operation } from '#platform/shared/operation.ts';
import { stage } from '#platform/shared/server-work.ts';
import * as shapes from '#platform/shared/shapes.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { actionsAtOnce, removeActions, removeActionsOf } from './action-chain.ts';
import { GameTypeEventActions } from './actions.ts';
import { inOrderOf, requireOwnElements } from './element-order.ts';
import { elementsOfType } from './elements.ts';
import { lockSize, refuseLonger, refuseTooLarge } from './game-size.ts';
import { namedInTexts, pairOf, triggerInUse } from './in-use.ts';
import { ownGameType, partitionsLike } from './ownership.ts';
import {
  began,
  choice,
  flag,
  known,
  listOf,
  number,
  orEmpty,
  orNull,
  type RulesOf,
  type StoredRulesOf,
  schemasOf,
  shapesOf,
  text,
  texts,
  type Whole,
} from './setting-rules.ts';
import { besideTheirOwners, tiedTrigger } from './tied-triggers.ts';
import {
  type ActiveTimeout,
  GameTypeEvents,
  type Trigger,
  type TriggerPlay,
  type TriggerSettings,
  triggerKinds,
} from './triggers.ts';

/** The fields that tie triggers to each other: only the system sets them. */
type Tie = 'tied' | 'blankEventUponPlacement';

/** The settings that the editor of a trigger sends. */
const sentSettings = {
  eventPlacement: choice('manual', 'random_login', 'user'),
  eventPlacementDistanceMin: number,
  eventPlacementDistance: number,
  eventActive: flag,
  eventVisible: flag,
  eventAnnotationVisible: flag,
  eventManualTriggerAllowed: flag,
  eventIconId: text,
  eventIconSize: number,
  eventFaIcon: text,
  eventTimerTimeout: number,
  eventTimerUnits: choice('minutes', 'seconds'),
  eventMultiUse: flag,
  eventQuizMode: flag,
  eventQuizModeProperties: listOf({ ...text, schema: id }),
  eventCustomQRId: text,
} satisfies RulesOf<TriggerSettings, keyof TriggerPlay | Tie>;
/**
 * Covers the sent settings alone; those in ownSettings have a stored shape but no place in what a
 * client may send.
 */
const settings = known(sentSettings).schema;

/** The settings that the system writes. */
const ownSettings = {
  tied: flag.shape,
  blankEventUponPlacement: text.shape,
  eventActiveTimeout: shapes.record<ActiveTimeout>({ timestamp: shapes.date, duration: shapes.number }),
  openedAt: shapes.number,
  compassActive: flag.shape,
  compassTitle: texts.shape,
} satisfies Record<keyof TriggerPlay | Tie, shapes.Shape>;

/** What the form of a trigger sends of its settings. The text of a printed code comes with imported games alone. */
export type SentTriggerSettings = Whole<Omit<z.output<typeof settings>, 'eventCustomQRId'>>;

/** The fields that authors set. */
export const triggerFields = {
  eventName: orEmpty(texts),
  eventDescription: orEmpty(texts),
  eventRadius: orEmpty(orNull(number)),
  genericProperties: orEmpty({
    schema: settings,
    shape: shapes.record<TriggerSettings>({}, { ...shapesOf(sentSettings), ...ownSettings }),
  }),
} satisfies StoredRulesOf<Trigger, 'gameTypeId' | 'eventType' | 'seq'>;
const changes = z.object(schemasOf(triggerFields));
/**
 * Only a new trigger names its game and its kind. The schema of a save lacks both, so a trigger
 * can't move to another game or change its kind that way.
 */
const record = changes.extend({
  gameTypeId: orNothing(id),
  eventType: z.enum(triggerKinds),
});

const notOwner = 'Unauthorized action - GameType not found or you are not authorized to edit it';

/**
 * Checks rules that span several settings, so it needs the complete settings: on a save these are
 * the merged ones, not just what was sent.
 */
function checkSettings(trigger: TriggerSettings): void {
  const { eventQuizMode, eventQuizModeProperties = [], eventAnnotationVisible, eventManualTriggerAllowed } = trigger;
  // A missing maximum counts as 0, so a minimum of 10 without a maximum is refused. A minimum that
  // is missing or 0 passes with any maximum.
  const { eventPlacementDistanceMin: nearest, eventPlacementDistance: farthest = 0 } = trigger;
  refuseUnless(
    !eventQuizMode || eventQuizModeProperties.length <= 3,
    302,
    told('admin_gametype_triggers_quiz_mode_max_exceeded'),
  );
  refuseUnless(
    !nearest || nearest < farthest,
    302,
    told(
      'admin_gametype_triggers_latlng_placement_distance_order',
      {},
      'Min Distance must be smaller than Max Distance',
    ),
  );
  // Only an explicit false counts as having no popup here; a setting that is absent passes.
  refuseUnless(
    eventAnnotationVisible !== false || !eventManualTriggerAllowed,
    302,
    'Manually triggerable GPS events not allowed without popup.',
  );
}

/** A trigger that players place comes with a blank one, which fires when they do: both are stored, or neither. */
export const addGameTypeEvent = operation('addGameTypeEvent', [record], async (call, attributes) => {
  const { gameTypeId, eventName, ...fields } = attributes;
  // A missing id becomes an empty one, so that it ends in the same refusal as a game that isn't
  // the caller's.
  const gameType = await ownGameType(call, gameTypeId ?? '');
  refuseUnless(!!gameType, 403, notOwner);
  await requireRole(call, ['root', 'admin'], 403, 'addGameTypeEvent - Unauthorized');
  refuseUnless(!!eventName, 422, 'Name of your event cannot be empty');

  const genericProperties = fields.genericProperties ?? {};
  const trigger = { ...fields, eventName, eventDescription: fields.eventDescription ?? {}, genericProperties };
  const isPlacedByPlayers = trigger.eventType === 'latlng' && genericProperties.eventPlacement === 'user';
  // Made before any check, as the tied trigger must pass the name and size checks too.
  const tied = isPlacedByPlayers ? tiedTrigger(trigger) : undefined;
  // The lock comes before the other triggers are read: the checks of names and size below rely on
  // that list until the new trigger is stored.
  await lockSize(gameType._id);
  const others = await GameTypeEvents.find({ gameTypeId: gameType._id }, { fields: ['eventName'] });
  for (const one of [tied ?? trigger, trigger]) {
    // Names are compared as whole sets of languages: { en: 'Flag' } clashes with another { en:
    // 'Flag' }, but not with a name that has a second language as well.
    const isNew = !others.some(other => compareStructural(other.eventName, one.eventName));
    refuseUnless(
      isNew,
      302,
      told(
        'admin_gametype_triggers_name_taken',
        {},
        'Unauthorized action - An event with the same name already exists',
      ),
    );
  }
  checkSettings(trigger.genericProperties);
  // Counts what the game would hold afterwards: with 10 triggers stored, a tied pair makes 12.
  refuseTooLarge({ triggers: others.length + (tied ? 2 : 1) });
  await refuseLonger(gameType._id, [trigger, tied]);

  const now = serverNow();
  // Both of a pair get the same partitions, game and times.
  const common = { ...partitionsLike(gameType), gameTypeId: gameType._id, created: now, lastUpdated: now, version: 1 };
  if (!tied) return GameTypeEvents.insert({ ...trigger, ...common });
  // The blank trigger goes first because its owner stores the id that this insert returns.
  const blankEventUponPlacement = await GameTypeEvents.insert({ ...tied, ...common });
  return GameTypeEvents.insert({
    ...trigger,
    ...common,
    genericProperties: { ...trigger.genericProperties, blankEventUponPlacement },
  });
});

/**
 * Serves saving and switching alike: the trigger must exist, the caller needs the role, and the
 * game must be the caller's. The result is the state at this moment; later writes work on a fresh
 * draft.
 */
async function requireEditableTrigger(call: Call, eventId: string): Promise<Trigger> {
  const trigger = await GameTypeEvents.findOne(eventId);
  refuseUnless(!!trigger, 404, `No event found for given ID ${eventId}`);
  await requireRole(call, ['root', 'admin'], 403, 'updateGameTypeEvent - Unauthorized');
  refuseUnless(!!(await ownGameType(call, trigger.gameTypeId)), 403, notOwner);
  return trigger;
}

/**
 * Beside the new values a save brings those it began with, and the merge with the stored trigger
 * uses both.
 */
const changedTrigger = changes.extend({ before: began(changes) });

/** What a save makes of the fields that authors set. */
function changesOf({ before, ...sent }: z.output<typeof changedTrigger>, trigger: Trigger) {
  // Taken from the stored trigger. In the new settings the two tie fields stand after what was
  // sent and so win over it, while the text of a printed code stands before and yields to a sent
  // one.
  const { tied, blankEventUponPlacement, eventCustomQRId } = trigger.genericProperties;
  const { genericProperties: settings, ...fields } = mergedRecord(sent, before, trigger, Object.keys(changes.shape));
  const genericProperties: TriggerSettings = settings
    ? // The form knows neither the tie nor the text of a printed code.
      { eventCustomQRId, ...settings, tied, blankEventUponPlacement }
    : trigger.genericProperties;
  // An older trigger may hold what makes no sense without its popup: its form doesn't show it.
  const isHidden = !genericProperties.eventAnnotationVisible && !sent.genericProperties?.eventManualTriggerAllowed;
  // A save without a name or description keeps the stored one. When settings were sent, the popup
  // is off and the save doesn't ask for the button, a stored eventManualTriggerAllowed is cleared,
  // so that checkSettings doesn't refuse over a field the author can't see. A save that does ask
  // for it keeps the value and is refused.
  return {
    ...fields,
    eventName: fields.eventName ?? trigger.eventName,
    eventDescription: fields.eventDescription ?? trigger.eventDescription,
    genericProperties: { ...genericProperties, ...(settings && isHidden && { eventManualTriggerAllowed: undefined }) },
  };
}

export const updateGameTypeEvent = operation(
  'updateGameTypeEvent',
  [id, changedTrigger],
  async (call, eventId, sent) => {
    const trigger = await requireEditableTrigger(call, eventId);
    // A first merge, for the checks alone; nothing of it is stored.
    const changed = changesOf(sent, trigger);
    const { genericProperties } = changed;
    const { eventQuizMode, eventQuizModeProperties = [] } = genericProperties;

    // A quiz can't hold every action. Those already on the trigger are checked here, as turning on
    // the quiz mode could otherwise leave it with a property check or an error trigger.
    const actions = await GameTypeEventActions.find({ gameTypeEventId: eventId });
    refuseUnless(
      !eventQuizMode || !actions.some(action => action.actionType === 'checkproperty'),
      302,
      told('admin_gametype_triggers_quiz_mode_error_changeproperty'),
    );
    refuseUnless(
      !eventQuizMode || !actions.some(action => action.genericProperties.errorEventId),
      302,
      told('admin_gametype_triggers_quiz_mode_error_negative_blank_trigger'),
    );
    checkSettings(genericProperties);
    await refuseLonger(trigger.gameTypeId, { ...trigger, ...changed }, trigger);

    // Removes from the answers the changes to properties that the quiz no longer lists. The list
    // alone decides, not eventQuizMode: with ['other'] the entry of scoreA goes, and without a
    // list all entries go.
    await GameTypeEventActions.updateMany({ gameTypeEventId: eventId }, action => {
      const values = action.genericProperties.quizModePropertiesWithValues ?? {};
      // Object.keys makes its own list, so deleting during the loop skips nothing.
      for (const property of Object.keys(values)) {
        if (!eventQuizModeProperties.includes(property)) delete values[property];
      }
    });
    await GameTypeEvents.update(eventId, draft => {
      // Merges once more, now with the draft, so that a change stored since the first read isn't
      // overwritten by an older state.
      Object.assign(draft, changesOf(sent, draft));
      draft.lastUpdated = serverNow();
      draft.version += 1;
    });
    return eventId;
  },
);

/**
 * Makes a blank trigger of a timer: the actions that started its countdown now fire it at once. The trigger itself comes
 * last, so that whoever repeats what was broken off completes it.
 */
export const switchTimerToBlankEvent = operation(
  'switchTimerToBlankEvent',
  [id],
  async (call, eventId) => {
    const { eventType } = await requireEditableTrigger(call, eventId);
    // Any other kind is left alone, so a repeat after a completed switch changes nothing.
    if (eventType !== 'timer') return eventId;
    // The first run has found these actions for one that follows it, too.
    const stopping = await stage(() =>
      GameTypeEventActions.find({ targetEventId: eventId, actionType: 'stoptimer' }, { fields: ['gameTypeEventId'] }),
    );
    const starting = { targetEventId: eventId, actionType: 'starttimer' } as const;
    // Changes one batch of at most actionsAtOnce actions and returns how many it changed. A
    // changed action is no longer a starttimer, so the next search finds only those still left.
    const fireInstead = async () => {
      const some = await GameTypeEventActions.find(starting, { limit: actionsAtOnce, fields: ['_id'] });
      return GameTypeEventActions.updateMany({ _id: { in: some.map(({ _id }) => _id) } }, action => {
        action.actionType = 'fireblank';
      });
    };
    // Starts at 1 to get into the loop, which ends with the first batch that changes nothing.
    for (let changed = 1; changed; ) changed = await stage(fireInstead);
    // Removal works on one trigger at a time: stop actions on triggers a, a and b lead to two
    // calls, the first with two ids.
    for (const triggerId of new Set(stopping.map(({ gameTypeEventId }) => gameTypeEventId))) {
      const theirs = stopping.filter(({ gameTypeEventId }) => gameTypeEventId === triggerId);
      await removeActions(
        triggerId,
        theirs.map(({ _id }) => _id),
      );
    }
    await GameTypeEvents.update(eventId, trigger => {
      trigger.eventType = 'blank';
      // The countdown and the visibility go with the old kind; other settings, such as
      // eventMultiUse, stay.
      delete trigger.genericProperties.eventTimerTimeout;
      delete trigger.genericProperties.eventTimerUnits;
      delete trigger.genericProperties.eventVisible;
      trigger.version += 1;
    });
    return eventId;
  },
  { stages: true },
);

export const removeGameTypeEvent = operation('removeGameTypeEvent', [id], async (call, eventId) => {
  const trigger = await GameTypeEvents.findOne(eventId);
  refuseUnless(!!trigger, 404, `No event found for given ID ${eventId}`);
  // No action joins meanwhile that needs it.
  await lockSize(trigger.gameTypeId);
  // Read under the lock, so that the search for uses sees the actions as they stand until the
  // removal.
  const elements = await elementsOfType(trigger.gameTypeId);
  // Looks at the pair as a whole: a tied trigger can't go without its owner, and an action
  // elsewhere that fires the tied one holds back the owner as well. Actions within the pair don't
  // count.
  const use = triggerInUse(trigger, elements);
  if (use) throw refused(302, told(use.key, { event: namedInTexts(use.trigger) }));
  refuseUnless(
    !!(await ownGameType(call, trigger.gameTypeId)),
    403,
    'Unauthorized action - GameType not found or you are not authorized to remove it',
  );
  for (const { _id } of pairOf(trigger, elements.triggers)) {
    // Actions go before their trigger. If the removal breaks off in between, the trigger can still
    // be found and the call repeated; the other way round it would end in the 404 above.
    await removeActionsOf(_id);
    await GameTypeEvents.remove(_id);
  }
});

export const changeGameTypeEventSequence = operation(
  'changeGameTypeEventSequence',
  [z.array(id), orNothing(isSet)],
  async (call, ids, goDeeper) => {
    await requireRole(call, ['root', 'admin'], 403, 'Unauthorized sequence update - Trigger');
    // An empty list is no error, but the role is checked even then.
    if (!ids.length) return 'ok';
    const triggers = await GameTypeEvents.find({ _id: { in: ids } });
    // Every trigger found must pass this before any place is written, since the ids come from the
    // client and could belong to other games.
    await requireOwnElements(call, triggers);
    // Reordering the pairs adds no ids, so the update below still reaches the same triggers. A
    // tied trigger that wasn't sent keeps its stored place.
    const order = goDeeper ? besideTheirOwners(ids, triggers) : ids;
    await GameTypeEvents.updateMany({ _id: { in: ids } }, inOrderOf(order));
    return 'ok';
  },
);
