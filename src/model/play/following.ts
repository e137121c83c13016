import { byId } from '#core/values.ts';
import { isSame } from '#platform/shared/changes.ts';
import { inputOf } from '../content/action-kinds.ts';
import type { Action } from '../content/actions.ts';
import { startingValue } from '../content/casting.ts';
import type { PropertyCopy } from '../content/properties.ts';
import type { TriggerCopy, TriggerPlay } from '../content/triggers.ts';
import { gameOfTeam } from '../places/copy-model.ts';
import type { Group } from '../places/groups.ts';
import { pushableFields } from '../push/pushable-fields.ts';
import { askedAnew } from './engine/assignments.ts';
import { hasFurtherTry, isRightAnswer } from './engine/judging.ts';
import { taken } from './own-fields.ts';
import type { StepEntry, UserAction } from './progress.ts';
import type { Team } from './teams.ts';

// Teams play what their group's copy of the game says, whoever changes that. Only what play itself changes is each team's
// own: these fields, its places until a trigger is put elsewhere for all, and its progress.
const changedInPlay = (kind: 'events' | 'properties') =>
  Object.entries(pushableFields[kind]).flatMap(([name, { inPlay }]) => (inPlay ? name : []));
const byActions = {
  eventActiveTimeout: true,
  openedAt: true,
  compassActive: true,
  compassTitle: true,
} satisfies Record<keyof TriggerPlay, true>;
const statesOfTrigger = [...changedInPlay('events'), ...Object.keys(byActions)];
const ownOfProperty = [...changedInPlay('properties'), 'value'];

/** The new list; the very one from before when all its items are. */
const listed = <T>(before: T[], after: T[]): T[] =>
  before.length === after.length && before.every((one, i) => one === after[i]) ? before : after;

/** A team's or a placed copy of a trigger, as the group's game has it now but for these fields. */
function triggerOf(
  mine: TriggerCopy,
  groups: TriggerCopy,
  states: readonly string[],
  own: readonly (keyof TriggerCopy)[] = [],
): TriggerCopy {
  return taken(
    mine,
    { ...groups, genericProperties: taken(mine.genericProperties, groups.genericProperties, states) },
    own,
  );
}

/** Copies that players place, as the game has their triggers now. Those of removed triggers go with them. */
export function placedCopies(copies: TriggerCopy[], triggers: readonly TriggerCopy[]): TriggerCopy[] {
  const known = byId(triggers);
  const renewed = copies.flatMap(mine => {
    const groups = known.get(mine._id);
    return groups ? triggerOf(mine, groups, statesOfTrigger, ['latlng', 'placementId']) : [];
  });
  return listed(copies, renewed);
}

/** Opens an assignment that a spent try has closed, where a further one is allowed by now or the last answer is right. */
function reopened(asked: UserAction, { data, isReview }: StepEntry, action: Action, language?: string): UserAction {
  const { status, try: tries = 1 } = asked;
  if (isReview || (status !== 'retry-blocked' && status !== 'declined')) return asked;
  if (hasFurtherTry(action.genericProperties, tries)) return { ...asked, status: 'retry', try: tries + 1 };
  const isRightByNow = status === 'retry-blocked' && data && isRightAnswer(action, { language, ...data });
  return isRightByNow ? { ...asked, status: 'retry' } : asked;
}

type NextActions = NonNullable<Group['nextOfRemoved']>;

/** The actions that have gone, each with the next one that is left behind it by the chain before. */
export function nextOfRemoved(before: readonly Action[], after: readonly Action[]): NextActions {
  const [known, left] = [byId(before), byId(after)];
  const next = (id: string | null | undefined): string | null =>
    !id || left.has(id) ? (id ?? null) : next(known.get(id)?.nextActions?.default);
  return Object.fromEntries(before.flatMap(({ _id }) => (left.has(_id) ? [] : [[_id, next(_id)]])));
}

/**
 * The entry at the action where its chain goes on, when the one at which the team stood has gone. What the team was asked
 * there stands until its next tap, unless nothing follows.
 */
function atNextLeft(entry: StepEntry, actions: ReadonlyMap<string, Action>, nextOf: NextActions = {}): StepEntry {
  let id = entry.actionId;
  if (!id || actions.has(id) || !Object.hasOwn(nextOf, id)) return entry;
  while (id && !actions.has(id)) id = nextOf[id] ?? null;
  const next = actions.get(id ?? '');
  return next
    ? { ...entry, actionId: next._id, step: next.seq }
    : { ...entry, actionId: null, userAction: null, data: null };
}

function entryOf(entry: StepEntry, action: Action | undefined, language: string | undefined, now: number): StepEntry {
  const { userAction: asked } = entry;
  // Game leaders judge an answer by what the team had read. Where the action asks for nothing any more, the chain goes on
  // with the team's next tap.
  if (!asked || asked.status === 'pending' || !action || !inputOf(action)) return entry;
  const renewed = askedAnew(asked, action, now);
  const userAction = reopened(renewed === asked ? asked : { ...renewed, corrected: now }, entry, action, language);
  return userAction === asked ? entry : { ...entry, userAction };
}

/** The team with the newest edition of its group's game; the very same when it plays that already. */
export function follow(team: Team, group: Group, now: number): Team {
  if (team.edition === (group.edition ?? 0)) return team;
  const { edition, events, properties } = gameOfTeam(group);
  const { awaitsPlayers, placesAtEnd, teamLanguage } = team;
  const isUntouched = !!awaitsPlayers && !placesAtEnd && !team.eventSteps?.length;

  const [ownTriggers, ownProperties] = [byId(team.events), byId(team.properties)];
  const toTeam = (groups: TriggerCopy): TriggerCopy => {
    const mine = ownTriggers.get(groups._id);
    if (mine) {
      const keepsPlace = (groups.placedIn ?? 0) <= (team.edition ?? 0);
      return triggerOf(mine, groups, isUntouched ? [] : statesOfTrigger, keepsPlace ? ['latlng'] : []);
    }
    // After the end of a team's game no place opens any more.
    const isOver = placesAtEnd && groups.eventType === 'latlng';
    return isOver ? { ...groups, genericProperties: { ...groups.genericProperties, ...placesAtEnd } } : groups;
  };

  const groupsProperties = byId(group.game.properties);
  const isAtStart = (mine: PropertyCopy) => isUntouched && mine.value === startingValue(mine);
  const kept = team.properties.flatMap(mine => {
    if (isAtStart(mine)) return properties.find(({ _id }) => _id === mine._id) ?? [];
    const groups = groupsProperties.get(mine._id);
    return groups ? taken(mine, groups, ownOfProperty) : mine;
  });

  const actions = byId(group.game.actions);
  const renewed = (entry: StepEntry) => entryOf(entry, actions.get(entry.userAction?._id ?? ''), teamLanguage, now);
  const goneOn = (entry: StepEntry) => renewed(atNextLeft(entry, actions, group.nextOfRemoved));
  const { eventSteps, reviewSteps, stickySteps, placeableEvents, placedEvents } = team;
  return {
    ...team,
    edition,
    events: listed(team.events, events.map(toTeam)),
    properties: listed(team.properties, [...kept, ...properties.filter(({ _id }) => !ownProperties.has(_id))]),
    ...(eventSteps && { eventSteps: listed(eventSteps, eventSteps.map(goneOn)) }),
    ...(reviewSteps && { reviewSteps: listed(reviewSteps, reviewSteps.map(renewed)) }),
    ...(stickySteps && { stickySteps: listed(stickySteps, stickySteps.map(renewed)) }),
    ...(placeableEvents && { placeableEvents: placedCopies(placeableEvents, events) }),
    ...(placedEvents && { placedEvents: placedCopies(placedEvents, events) }),
    // Its first position would move what its game leader has placed for all.
    ...(group.randomLoginEventsPlaced && { randomLoginEventsPlaced: true }),
  };
}

/** Whether two states of a group differ in what teams take over. Play changes its own fields alone, many times a minute. */
export function isCorrected(before: Group, after: Group): boolean {
  const differs = <T>(some: readonly T[], others: readonly T[], isNew: (one: T, other: T) => boolean) =>
    some !== others &&
    (some.length !== others.length || some.some((one, i) => one !== others[i] && isNew(one, others[i] as T)));
  const [game, next] = [before.game, after.game];
  return (
    before.randomLoginEventsPlaced !== after.randomLoginEventsPlaced ||
    differs(game.events, next.events, (one, other) => triggerOf(one, other, statesOfTrigger) !== one) ||
    differs(game.properties, next.properties, (one, other) => taken(one, other, ownOfProperty) !== one) ||
    differs(game.actions, next.actions, (one, other) => !isSame(one, other))
  );
}
