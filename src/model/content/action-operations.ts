import { z } from 'zod';
import { oneGame } from '#allowances.ts';
import { told } from '#core/i18n/refusals.ts';
import { mergedOver } from '#core/merging.ts';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { type Call, operation } from '#platform/shared/operation.ts';
import { newId } from '#platform/shared/running.ts';
import { stage } from '#platform/shared/server-work.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { chainOf, chainsOf, rearrangeActions, removeActions, removeActionsOf, storeLonger } from './action-chain.ts';
import { changeAction, findAction } from './action-home.ts';
import { allTargets, isActionKind } from './action-kinds.ts';
import { checkCopiedAward, checkLimits, checkOptions } from './action-limits.ts';
import { withStoredMedia } from './action-media.ts';
import { settingsSchema } from './action-settings.ts';
import { type Action, type ActionKind, type ActionSettings, GameTypeEventActions } from './actions.ts';
import { castActionSettings } from './casting.ts';
import { lockSize, refuseLetters, refuseLonger, refuseTooLarge } from './game-size.ts';
import type { GameType } from './game-types.ts';
import { ownGameType, partitionsLike } from './ownership.ts';
import { GameTypeProperties } from './properties.ts';
import { quizChangesOf } from './quiz-changes.ts';
import { propertiesNeededBy, triggersNamedBy } from './references.ts';
import { began } from './setting-rules.ts';
import { GameTypeEvents, type Trigger } from './triggers.ts';

const notEditable = 'Unauthorized action - GameType / GameTypeEvent not found or you are not authorized to edit it';
export const noAction = (actionId: string) => `No action found for given ID ${actionId}`;

/** Refuses callers who may not change the actions of a trigger, and gives its game type. */
export async function requireOwnTrigger(
  call: Call,
  { gameTypeId, gameTypeEventId }: Pick<Action, 'gameTypeId' | 'gameTypeEventId'>,
): Promise<GameType> {
  const gameType = await ownGameType(call, gameTypeId);
  const trigger = await GameTypeEvents.findOne(gameTypeEventId);
  refuseUnless(!!gameType && trigger?.gameTypeId === gameTypeId, 403, notEditable);
  return gameType;
}

const kind = z.custom<ActionKind>(value => typeof value === 'string' && isActionKind(value));
const settings = orNothing(settingsSchema).transform(given => given ?? {});
const filled = orNothing(z.string()).transform(given => given || undefined);

type NewAction = Pick<
  Action,
  'actionType' | 'gameTypeId' | 'gameTypeEventId' | 'targetEventId' | 'property' | 'propertyType' | 'genericProperties'
>;

/**
 * Refuses new actions that name what their game type no longer has, as a form may that was begun long ago: teams would
 * stop there.
 */
async function refuseGone({ _id: gameTypeId }: GameType, actions: readonly NewAction[]): Promise<void> {
  const triggers = new Set(actions.flatMap(action => [...triggersNamedBy(action)]));
  const properties = new Set(actions.flatMap(propertiesNeededBy));
  const found =
    (await GameTypeEvents.count({ gameTypeId, _id: { in: [...triggers] } })) +
    (await GameTypeProperties.count({ gameTypeId, _id: { in: [...properties] } }));
  refuseUnless(found === triggers.size + properties.size, 302, told('admin_gametype_actions_error_gone'));
}

/** Actions, or letters in their settings, that are stored together; others have their turn before the next ones. */
const atOnce = { actions: 100, letters: 500_000 };

/**
 * Stores actions at the end of their triggers' chains, each unless the trigger's other ones forbid it. What stands before
 * one that is refused stays. `check` looks at them while nothing that they name can be removed.
 */
async function insertActions(
  gameType: GameType,
  actions: readonly NewAction[],
  check?: typeof refuseGone,
): Promise<void> {
  // The actions of one call have the same settings.
  const letters = JSON.stringify(actions[0]?.genericProperties ?? {}).length;
  refuseLetters(letters * actions.length);
  const some = Math.max(1, Math.min(atOnce.actions, Math.floor(atOnce.letters / letters)));
  // The ids are drawn here, where both runs of the call draw the same.
  const drawn = actions.map(action => ({ ...action, _id: newId(GameTypeEventActions.name) }));
  for (let done = 0; done < drawn.length; ) {
    done += await stage(() => insertSome(gameType, drawn.slice(done, done + some), check));
  }
}

/** Stores the actions before the first that is refused, and gives their number. Refuses when there are none. */
async function insertSome(
  gameType: GameType,
  actions: readonly (NewAction & { _id: string })[],
  check?: typeof refuseGone,
): Promise<number> {
  await lockSize(gameType._id);
  await check?.(gameType, actions);
  await refuseLonger(gameType._id, actions);
  const chains = await chainsOf(actions.map(({ gameTypeEventId }) => gameTypeEventId));
  const named = actions.flatMap(({ gameTypeEventId, targetEventId }) => [gameTypeEventId, targetEventId ?? []].flat());
  const triggers = new Map((await GameTypeEvents.find({ _id: { in: named } })).map(trigger => [trigger._id, trigger]));
  const present = await GameTypeEventActions.count({ gameTypeId: gameType._id });
  const now = serverNow();
  const added = new Set<string>();
  for (const action of actions) {
    const chain = chains.get(action.gameTypeEventId) ?? [];
    chains.set(action.gameTypeEventId, chain);
    try {
      refuseUnless(triggers.has(action.gameTypeEventId), 403, notEditable);
      checkLimits('added', { ...action, target: triggers.get(action.targetEventId ?? '') }, chain);
      refuseTooLarge({ actions: present + added.size + 1 });
    } catch (refusal) {
      if (!added.size) throw refusal;
      break;
    }
    const place = { seq: chain.length, nextActions: { default: null } };
    chain.push({ ...action, ...partitionsLike(gameType), ...place, created: now, lastUpdated: now, version: 1 });
    added.add(action._id);
  }
  await storeLonger(chains.values(), added);
  return added.size;
}

const newAction = z.object({
  actionType: kind,
  gameTypeId: id,
  gameTypeEventId: id,
  /** A list makes one action for each; "all" alone stands for every trigger that the kind can work on. */
  targetEventId: z.union([filled, z.array(filled).max(oneGame.triggers)]),
  property: filled,
  propertyType: orNothing(z.enum(['number', 'boolean', 'string'])).transform(given => given ?? undefined),
  genericProperties: settings,
});

export const addGameTypeEventAction = operation(
  'addGameTypeEventAction',
  [newAction],
  async (call, { targetEventId, ...attributes }) => {
    const gameType = await requireOwnTrigger(call, attributes);
    if (attributes.actionType === 'choicepicker') checkOptions(attributes.genericProperties);
    const action = { ...attributes, genericProperties: castActionSettings(attributes.genericProperties, attributes) };
    if (!Array.isArray(targetEventId)) return insertActions(gameType, [{ ...action, targetEventId }], refuseGone);
    const isAll = targetEventId.length === 1 && targetEventId[0] === 'all';
    const targets = isAll ? await idsOfAll(action) : targetEventId;
    refuseUnless(!!targets[0], 302, told('admin_changelatlng_select_triggers_error'));
    await insertActions(
      gameType,
      targets.map(target => ({ ...action, targetEventId: target })),
      refuseGone,
    );
  },
  // Actions that were added before a refusal stay.
  { stages: true },
);

async function idsOfAll({ actionType, gameTypeId }: Pick<Action, 'actionType' | 'gameTypeId'>): Promise<string[]> {
  return allTargets(actionType, await GameTypeEvents.find({ gameTypeId })).map(({ _id }) => _id);
}

const changedAction = z.object({
  actionType: orNothing(z.string()),
  genericProperties: settings,
  /** The settings from which the author began. */
  before: began(settingsSchema),
});

/** The settings as a save leaves them. What counts for the kind of the action, the page knows: others go. */
const changedSettings = ({ genericProperties, before }: z.output<typeof changedAction>, stored: Action) =>
  castActionSettings(
    mergedOver(genericProperties, before, stored.genericProperties, Object.keys(genericProperties)),
    stored,
  );

export const updateGameTypeEventAction = operation(
  'updateGameTypeEventAction',
  [id, changedAction, kind],
  async (call, actionId, sent, formKind) => {
    const stored = await GameTypeEventActions.findOne(actionId);
    refuseUnless(!!stored, 404, noAction(actionId));
    await requireOwnTrigger(call, stored);
    const changed = changedSettings(sent, stored);
    if (sent.actionType === 'choicepicker') checkOptions(changed);
    await refuseLonger(stored.gameTypeId, changed, stored.genericProperties);
    const others = (await chainOf(stored.gameTypeEventId)).filter(({ _id }) => _id !== actionId);
    checkLimits('changed', { actionType: formKind, genericProperties: changed, stored }, others);
    const isDone = await GameTypeEventActions.update(actionId, action => {
      action.genericProperties = withStoredMedia(changed, action.genericProperties);
      // An older message becomes one of the kinds that took its place.
      if (formKind === 'sendchatmessage' || formKind === 'sendassignmentmessage') action.actionType = formKind;
      action.lastUpdated = serverNow();
      action.version += 1;
      return true;
    });
    refuseUnless(!!isDone, 404, noAction(actionId));
    return actionId;
  },
);

export const changeGameTypeEventActionSequence = operation(
  'changeGameTypeEventActionSequence',
  [z.array(z.string())],
  async (call, actionIds) => {
    await requireRole(call, ['root', 'admin'], 403, 'Unauthorized sequence update - Action');
    if (!actionIds.length) return 'ok';
    const action = await GameTypeEventActions.findOne({ _id: { in: actionIds } });
    refuseUnless(!!action, 403, notEditable);
    await requireOwnTrigger(call, action);
    await rearrangeActions(action.gameTypeEventId, () => actionIds);
    return 'ok';
  },
  { stages: true },
);

export const removeGameTypeEventAction = operation(
  'removeGameTypeEventAction',
  [id],
  async (call, actionId) => {
    // A run that follows a broken one may find the action gone.
    const triggerId = await stage(async () => {
      const action = await GameTypeEventActions.findOne(actionId);
      refuseUnless(!!action, 403, notEditable);
      await requireOwnTrigger(call, action);
      return action.gameTypeEventId;
    });
    await removeActions(triggerId, [actionId]);
  },
  { stages: true },
);

export const removeActionsForEvent = operation('removeActionsForEvent', [id], async (call, triggerId) => {
  const trigger = await GameTypeEvents.findOne(triggerId);
  refuseUnless(!!trigger, 403, notEditable);
  await requireOwnTrigger(call, { gameTypeId: trigger.gameTypeId, gameTypeEventId: triggerId });
  await removeActionsOf(triggerId);
});

export const duplicateGameTypeEventAction = operation(
  'duplicateGameTypeEventAction',
  [id, id, z.array(orNothing(z.string())).max(oneGame.triggers)],
  async (call, gameTypeId, actionId, triggerIds) => {
    const notOwn = 'Unauthorized action - GameType not found or you are not authorized to edit it';
    const gameType = await ownGameType(call, gameTypeId);
    refuseUnless(!!gameType, 403, notOwn);
    await requireRole(call, ['root', 'admin'], 403, 'duplicateGameTypeEventAction - Unauthorized');
    refuseUnless(!!triggerIds[0], 302, told('admin_duplicate_select_triggers_error'));
    const action = await GameTypeEventActions.findOne({ _id: actionId, gameTypeId });
    refuseUnless(!!action, 302, 'duplicateGameTypeEventAction - Action not found');
    const triggers = await GameTypeEvents.find({ gameTypeId });
    const targets = triggerIds.map(triggerId => triggers.find(({ _id }) => _id === triggerId));
    refuseUnless(targets.every(Boolean), 403, notOwn);

    const { actionType, targetEventId, property, propertyType, genericProperties } = action;
    const copied = { actionType, gameTypeId, targetEventId, property, propertyType };
    // The answers of a quiz never stop at a check.
    const isFit = ({ genericProperties: { eventQuizMode } }: Trigger) =>
      !eventQuizMode || actionType !== 'checkproperty';
    // Nor do they fire a trigger when they are wrong.
    const { errorEventId, ...others } = genericProperties;
    const quizSettings: ActionSettings = {
      ...others,
      ...(others.errorMessageSetting === 'blank' && { errorMessageSetting: 'default' }),
    };
    const settingsIn = (trigger: Trigger) => ({
      ...(trigger.genericProperties.eventQuizMode ? quizSettings : genericProperties),
      quizModePropertiesWithValues: quizChangesOf(genericProperties, trigger),
    });
    const copies = targets.flatMap(trigger =>
      trigger && isFit(trigger)
        ? { ...copied, gameTypeEventId: trigger._id, genericProperties: settingsIn(trigger) }
        : [],
    );
    await insertActions(gameType, copies);
  },
  { stages: true },
);

/** Stores the form in the copy of an action that a Location or a group has. */
const updateCopy = <Name extends string>(name: Name, level: 'location' | 'group') =>
  operation(name, [id, id, changedAction], async (call, homeId, actionId, sent) => {
    await requireRole(call, ['root', 'admin'], 403, `${name} - Unauthorized`);
    const home = { level, _id: homeId };
    const stored = await findAction(home, actionId);
    refuseUnless(!!stored, 404, noAction(actionId));
    const changed = changedSettings(sent, stored);
    checkCopiedAward(changed);
    const count = await changeAction(home, actionId, action => {
      action.genericProperties = withStoredMedia(changed, action.genericProperties);
      action.lastUpdated = serverNow();
      return 1;
    });
    refuseUnless(!!count, 404, noAction(actionId));
    return count;
  });

export const updateGameAction = updateCopy('updateGameAction', 'location');
export const updateGroupGameAction = updateCopy('updateGroupGameAction', 'group');
