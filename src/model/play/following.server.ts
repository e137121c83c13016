import { current, original } from 'immer';
import { eachAlone } from '#platform/server/each-alone.ts';
import { job } from '#platform/server/jobs.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { keepUp } from '#platform/server/store/upkeep.ts';
import { isSame } from '#platform/shared/changes.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { type Draft, replaceWith } from '#platform/shared/documents.ts';
import type { UpdateOptions } from '#platform/shared/running.ts';
import type { TriggerCopy } from '../content/triggers.ts';
import { lockOfGroup } from '../places/group-lock.ts';
import { type Group, Groups } from '../places/groups.ts';
import { follow, isCorrected, nextOfRemoved, placedCopies } from './following.ts';
import { type Team, Teams } from './teams.ts';

// Each correction of a group's game makes a new edition, whoever writes it, and its teams take over the newest: those that
// play before their next step (`happenIn`), all others a moment later.
Groups.beforeUpdate((draft, before) => {
  const after = current(draft) as Group;
  if (!isCorrected(before, after)) return;
  const edition = (after.edition ?? 0) + 1;
  const places = new Map(before.game.events.map(({ _id, latlng }) => [_id, latlng]));
  const isMoved = ({ _id, latlng }: TriggerCopy) => places.has(_id) && !isSame(latlng, places.get(_id));
  const triggers = after.game.events.map(one => (isMoved(one) ? { ...one, placedIn: edition } : one));
  const game = triggers.some(isMoved) ? { ...after.game, events: triggers } : after.game;
  Object.assign(draft, { edition, game, ...(after.events && { events: placedCopies(after.events, triggers) }) });
  const removed = after.activated ? nextOfRemoved(before.game.actions, game.actions) : {};
  if (Object.keys(removed).length) draft.nextOfRemoved = { ...after.nextOfRemoved, ...removed };
});
Groups.afterUpdate((group, { edition }) => (group.edition === edition ? undefined : bringAlong(group)));

/** How many teams follow their group at a time: others have their turns in between. */
const atOnce = 10;

/** How many are looked up together: a game that visitors enter for years has thousands. */
const askedFor = 200;

/** Brings teams that are behind up to their group's game, those that played last first. */
async function bringAlong(group: Group, known: readonly string[] = []): Promise<void> {
  const { _id: groupId, archived } = group;
  if (archived) return;
  const behind = known.length ? known : await teamsBehind(group);
  await Teams.updateMany({ groupId, _id: { in: behind.slice(0, atOnce) } }, team => void takeOver(team, group));
  const isDone = !known.length && behind.length < atOnce;
  if (isDone) return;
  await others.schedule(`teams follow ${groupId}`, new Date(serverNow()), { groupId, known: behind.slice(atOnce) });
}

async function teamsBehind({ _id: groupId, edition }: Group): Promise<string[]> {
  const lastFirst = { fields: ['teamName'], sort: { lastUpdated: -1 }, limit: askedFor } as const;
  return (await Teams.find({ groupId, edition: { not: edition } }, lastFirst)).map(({ _id }) => _id);
}

const others = job<{ groupId: string; known: string[] }>(
  'teams follow their group',
  ({ groupId, known }) =>
    outsidePartitions(async () => {
      const group = await Groups.findOne(groupId);
      if (group) await bringAlong(group, known);
    }),
  { lock: ({ groupId }) => lockOfGroup(groupId) },
);

function takeOver(draft: Draft<Team>, group: Group): void {
  const team = original(draft) as Team;
  const next = follow(team, group, serverNow());
  if (next !== team) replaceWith(draft, next);
}

/**
 * Changes what a team has of its own in its copy of the game, once that is the newest: otherwise an older correction would
 * undo it. The caller holds the group's lock.
 */
export async function changeOwnGame<R>(
  { _id, groupId }: Pick<Team, '_id' | 'groupId'>,
  change: (team: Draft<Team>) => R,
  options?: UpdateOptions,
): Promise<R | undefined> {
  const group = await Groups.findOne(groupId);
  const inNewest = (team: Draft<Team>) => {
    if (group) takeOver(team, group);
    return change(team);
  };
  return Teams.update({ _id, groupId }, inNewest, options);
}

/**
 * Lets the teams of all open groups look at their group's game anew: for corrections that nobody counted, because a server
 * of an older version has made them. Games go on meanwhile.
 */
keepUp('editions of groups', () => newEditions.schedule('new editions', new Date(serverNow()), null));

const newEditions = job<null>(
  'new editions',
  () =>
    outsidePartitions(() =>
      eachAlone(oneByOne(Groups, { archived: { not: true } }, { fields: ['edition'], limit: 100 }), ({ _id }) =>
        Groups.update(_id, group => {
          group.edition = (group.edition ?? 0) + 1;
        }),
      ),
    ),
  { outside: 'database' },
);
