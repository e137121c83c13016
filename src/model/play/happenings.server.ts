import { currentPartition, outsidePartitions, transaction } from '#platform/server/binding.ts';
import { job } from '#platform/server/jobs.ts';
import { serverRunning } from '#platform/server/running.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { Collection } from '#platform/shared/collection.ts';
import { type Document, replaceWith } from '#platform/shared/documents.ts';
import { randomId } from '#platform/shared/ids.ts';
import type { UpdateOptions } from '#platform/shared/running.ts';
import { teamOfGroup } from '../access.ts';
import { lockGroup, lockOfGroup } from '../places/group-lock.ts';
import { type Group, Groups } from '../places/groups.ts';
import { appoint } from './appointments.ts';
import { applyEffects, together } from './effects.server.ts';
import { namedBy, play, type Situation } from './engine/play.ts';
import type { Happening } from './engine/turn.ts';
import type { Outcome } from './steps.ts';
import { noUse, type Team, Teams } from './teams.ts';
import { Uploads } from './uploads.ts';

interface Happened {
  team: Team;
  /** What came of the last step; nothing when there was none. */
  outcome?: Outcome;
}

/**
 * The group and a team as they are once the group's lock is held. The database answers one question after the other, so
 * nobody waits for the lock before asking the next.
 */
export const readLocked = (groupId: string, teamId: string): Promise<[Group | undefined, Team | undefined]> =>
  outsidePartitions(async () => {
    const [, ...found] = await Promise.all([lockGroup(groupId), Groups.findOne(groupId), Teams.findOne(teamId)]);
    return found;
  });

/**
 * Lets something happen to a team, with all that follows from it: whole or not at all, and one at a time in each group.
 * It asks nobody for rights, so that it serves calls, jobs and other happenings alike. In a group that is archived or
 * gone nothing happens.
 */
export const happen = (
  groupId: string,
  teamId: string,
  happening: Happening,
  options?: UpdateOptions,
): Promise<Happened | undefined> =>
  outsidePartitions(() =>
    transaction(async () => {
      const [group, team] = await readLocked(groupId, teamId);
      return group && team?.groupId === groupId ? happenIn(group, team, happening, options) : undefined;
    }),
  );

/** The same for a caller that holds the group's lock and has read the group and the team under it. */
export const happenIn = (
  group: Group,
  team: Team,
  happening: Happening,
  options?: UpdateOptions,
): Promise<Happened | undefined> =>
  outsidePartitions(async () => {
    if (group.archived) return undefined;
    const situation = { group, team, ...(await namedIn(happening, team)) };
    const played = play(situation, happening, { now: serverNow(), randomText: randomId });
    const { chosen } = situation;
    await together([
      keep(Groups, group, played.group),
      keep(Teams, team, played.team, options),
      chosen && played.chosen && keep(Teams, chosen, played.chosen, noUse),
      applyEffects(played.effects, group, [played.team, ...(played.chosen ? [played.chosen] : [])]),
    ]);
    return { team: played.team, outcome: played.outcome };
  });

/** The other team and the file that an answer names. */
async function namedIn(happening: Happening, team: Team): Promise<Pick<Situation, 'chosen' | 'upload'>> {
  const { teamId, uploadId } = namedBy('data' in happening ? happening.data : {});
  return {
    chosen: teamId && teamId !== team._id ? await teamOfGroup(team.groupId, teamId) : undefined,
    upload: uploadId ? await Uploads.findOne(uploadId) : undefined,
  };
}

async function keep<T extends Document>(
  collection: Collection<T>,
  before: T,
  after: T,
  options?: UpdateOptions,
): Promise<void> {
  if (after !== before) await collection.update(before._id, draft => replaceWith(draft, after), options);
}

const later = job<{ groupId: string; teamId: string; happening: Happening }>(
  'happening',
  async ({ groupId, teamId, happening }) => {
    const { server } = serverRunning();
    const { end } = server.pace.measure();
    // A team that nobody came to play isn't billed for the welcome that it got, nor for its timers.
    await happen(groupId, teamId, happening, noUse).finally(() =>
      server.pace.timerEnded(groupId, currentPartition(), end()),
    );
  },
  { lock: ({ groupId }) => lockOfGroup(groupId), attempts: 5 },
);

appoint.serve((groupId, { job: name, at, teamId, happening }) => {
  const soonest = serverNow() + serverRunning().server.pace.restOfTimers(groupId);
  return later.schedule(name, new Date(Math.max(at, soonest)), { groupId, teamId, happening });
});
