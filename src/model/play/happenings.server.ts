import { lock, outsidePartitions, transaction } from '#platform/server/binding.ts';
import { job } from '#platform/server/jobs.ts';
import type { Collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { randomId } from '#platform/shared/ids.ts';
import { teamOfGroup } from '../access.ts';
import { Groups } from '../places/groups.ts';
import { appoint } from './appointments.ts';
import { carryOut } from './effects.server.ts';
import { namedBy, play, type Situation } from './engine/play.ts';
import type { Happening } from './engine/turn.ts';
import type { Outcome } from './steps.ts';
import { type Team, Teams } from './teams.ts';
import { Uploads } from './uploads.ts';

export interface Happened {
  team: Team;
  /** What came of the last step; nothing when there was none. */
  outcome?: Outcome;
}

/**
 * Lets something happen to a team, with all that follows from it: whole or not at all, and one at a time in each group.
 * It asks nobody for rights, so that it serves calls, jobs and other happenings alike. In a group that is archived or
 * gone nothing happens.
 */
export const happen = (groupId: string, teamId: string, happening: Happening): Promise<Happened | undefined> =>
  outsidePartitions(() =>
    transaction(async () => {
      await lock(`group ${groupId}`);
      const situation = await situationOf(groupId, teamId, happening);
      if (!situation) return undefined;
      const { group, team, chosen } = situation;
      const played = play(situation, happening, { now: Date.now(), randomText: randomId });
      await keep(Groups, group, played.group);
      await keep(Teams, team, played.team);
      if (chosen && played.chosen) await keep(Teams, chosen, played.chosen);
      await carryOut(played.effects, group, chosen ? [teamId, chosen._id] : [teamId]);
      return { team: played.team, outcome: played.outcome };
    }),
  );

async function situationOf(groupId: string, teamId: string, happening: Happening): Promise<Situation | undefined> {
  const group = await Groups.findOne(groupId);
  const team = await teamOfGroup(groupId, teamId);
  if (!group || group.archived || !team) return undefined;
  const names = namedBy('data' in happening ? happening.data : {});
  return {
    group,
    team,
    chosen: names.teamId && names.teamId !== teamId ? await teamOfGroup(groupId, names.teamId) : undefined,
    upload: names.uploadId ? await Uploads.findOne(names.uploadId) : undefined,
  };
}

async function keep<T extends Document>(collection: Collection<T>, before: T, after: T): Promise<void> {
  if (after !== before) await collection.update(before._id, draft => void Object.assign(draft, after));
}

const later = job<{ groupId: string; teamId: string; happening: Happening }>(
  'happening',
  ({ groupId, teamId, happening }) => happen(groupId, teamId, happening),
  { lock: ({ groupId }) => `group ${groupId}`, attempts: 5 },
);

appoint.serve((groupId, { job: name, at, teamId, happening }) =>
  later.schedule(name, new Date(at), { groupId, teamId, happening }),
);
