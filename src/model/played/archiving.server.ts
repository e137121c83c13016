import { cancelJob, job } from '#platform/server/jobs.ts';
import { underLease } from '#platform/server/leases.ts';
import { log, logFault } from '#platform/server/log.ts';
import { outsidePartitions, transaction } from '#platform/server/partitions-and-locks.ts';
import { partsOf } from '#platform/server/portions.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { Document } from '#platform/shared/documents.ts';
import { stage } from '#platform/shared/server-work.ts';
import { Users } from '#platform/shared/users.ts';
import { sendMailWithGameDataToAll } from '../mails/game-mails.server.ts';
import { AccessCodes } from '../places/access-codes.ts';
import { lockGroup } from '../places/group-lock.ts';
import { type Group, Groups } from '../places/groups.ts';
import { Games } from '../places/locations.ts';
import { Answers } from '../play/answers.ts';
import { Devices } from '../play/devices.ts';
import { limitJob } from '../play/engine/time-limits.ts';
import { LiveLogItems } from '../play/live-log.ts';
import { eldestFirst } from '../play/ranking.ts';
import { type Team, Teams } from '../play/teams.ts';
import { Uploads } from '../play/uploads.ts';
import type { ServerStatus } from './archiving.ts';
import { countEnded } from './counting.server.ts';
import { leaseOfRecords } from './group-files.server.ts';
import { archiveRecords, type PlayedRecords } from './played-records.server.ts';

/** Whether this is the one group that is played for ever: it is neither archived nor counted by the month. */
export const isPlayedForEver = ({ groupName }: Group): boolean => groupName === 'zovav_adaved';

/**
 * Archives a played group: its records go to the storage, its logins, codes and phones go, its statistics stay. The mails
 * that wait for this come first, as jobs: they leave whether or not the storage takes the records.
 */
export const archiveGroup = (groupId: string, { mails = true } = {}): Promise<ServerStatus> =>
  underLease(leaseOfRecords(groupId), async () => {
    const refused = await stage(async (): Promise<ServerStatus | undefined> => {
      const group = await Groups.findOne(groupId);
      if (!group) return { status: 404, message: `Group '${groupId}' Not Found` };
      if (group.archived) return { status: 302, message: `Group '${groupId}' was already archived` };
      if (mails) await mailResults(group);
      return undefined;
    });
    if (refused) return refused;
    return outsidePartitions(async () => {
      const group = await Groups.findOne(groupId);
      // A call that was broken off after the archiving comes again.
      if (!group || group.archived) return removed(groupId);
      return isPlayedForEver(group) ? kept(group) : storeAndClose(group);
    });
  });

const removed = (groupId: string): ServerStatus => ({ status: 200, message: `Group ${groupId} removed` });
const kept = ({ _id }: Group): ServerStatus => ({ status: 200, message: `Group ${_id} stays as it is` });

/** Sends the mails that wait for the archiving, where the author wants them then. */
async function mailResults(group: Group): Promise<void> {
  const { gameTypeSendEndEmail: isWanted, gameTypeSendScoresOn: time } = group.game.genericProperties;
  if (!isWanted || time === 'game-end') return;
  // The office tries again when the storage has failed: guests get their results once all the same.
  const since = await Groups.update(group._id, draft => {
    const { resultsMailed } = draft;
    draft.resultsMailed = serverNow();
    return resultsMailed;
  });
  await outsidePartitions(() => sendMailWithGameDataToAll(group, isPlayedForEver(group) ? undefined : since));
}

/** Times that the records are stored anew because teams still play. Later ones are stored after the end. */
const mostRounds = 3;

async function storeAndClose(group: Group): Promise<ServerStatus> {
  const { _id: groupId } = group;
  for (let round = 1; ; round++) {
    let stored: PlayedRecords;
    try {
      stored = await archiveRecords(group);
    } catch (error) {
      logFault('Error archiving log files', error, { groupId });
      const reason = error instanceof Error ? error.message : String(error);
      return { status: 502, message: `Logs archiving error: ${reason}` };
    }
    log('Logs & Answers Archive to S3 Successful', { groupId });
    if (await stage(() => close(groupId, stored, round === mostRounds))) return removed(groupId);
  }
}

/** Ends the group, unless more was recorded than is stored. */
async function close(groupId: string, stored: PlayedRecords, isLastRound: boolean): Promise<boolean> {
  await lockGroup(groupId);
  const isMore =
    (await LiveLogItems.count({ groupId })) > stored.steps.length ||
    (await Answers.count({ groupId })) > stored.answers.length;
  if (isMore && !isLastRound) return false;
  const group = await Groups.findOne(groupId);
  // The nightly clean-up may have removed the group already.
  if (!group) return true;
  const teams = await Teams.find({ groupId }, eldestFirst);
  await countEnded(group, teams, await Devices.find({ groupId }));
  await Groups.update(groupId, draft => {
    Object.assign(draft, { archived: true, logsArchive: true, answersArchived: true });
  });
  const archive = (draft: { archived?: boolean }) => {
    draft.archived = true;
  };
  await Teams.updateMany({ groupId }, archive);
  await Uploads.updateMany({ groupId }, archive);
  for (const name of teams.flatMap(waitingJobs)) await cancelJob(name);
  // The logins go by the group's id: its name may be another customer's later.
  await Users.remove({ groupId });
  await AccessCodes.remove({ groupId });
  await Devices.remove({ groupId });
  // Months of play would keep all others from the database until they are gone.
  const isLong = stored.steps.length + stored.answers.length > removedAtOnce;
  if (!isLong) await removeRecords(stored);
  if (isMore || isLong) await storeRest.soon(groupId);
  return true;
}

/** The countdowns and time limits that still run for a team. */
const waitingJobs = ({ _id: teamId, eventSteps = [], reviewSteps = [] }: Team): string[] =>
  [...eventSteps, ...reviewSteps].flatMap(({ timer, userAction, ...entry }) => {
    const { _id: actionId = '', timeoutStart } = userAction ?? {};
    return [
      ...(timer?.status === 'RUNNING' ? [timer.cronJobId] : []),
      ...(timeoutStart ? [limitJob(teamId, { ...entry, actionId, timeoutStart })] : []),
    ];
  });

const removedAtOnce = 2000;

async function removeRecords({ steps, answers }: PlayedRecords): Promise<void> {
  const idsOf = (records: readonly Document[]) => ({ _id: { in: records.map(({ _id }) => _id) } });
  for (const some of partsOf(steps, removedAtOnce)) await transaction(() => LiveLogItems.remove(idsOf(some)));
  for (const some of partsOf(answers, removedAtOnce)) await transaction(() => Answers.remove(idsOf(some)));
}

const storeRest = job<string>(
  'store rest of records',
  groupId =>
    underLease(leaseOfRecords(groupId), () =>
      outsidePartitions(async () => {
        const group = await Groups.findOne(groupId);
        if (!group) return;
        await removeRecords(await archiveRecords(group));
      }),
    ),
  { outside: 'storage' },
);

/** Archives a group that nobody waits for, as soon as the storage takes it, and mails nobody. */
export const storeLater = job<string>(
  'store group',
  async groupId => {
    const { status, message } = await archiveGroup(groupId, { mails: false });
    if (status === 502) throw new Error(message);
  },
  { outside: 'storage' },
);

const archiveLater = job<string>('archive group', async groupId => {
  const group = await Groups.findOne(groupId);
  if (!group || group.archived) return;
  await mailResults(group);
  await storeLater.soon(groupId);
});

/** Takes a Location out of use and starts to archive all its groups, also those that are played now or later. */
export async function archiveGame(gameId: string): Promise<void> {
  await Games.update(gameId, location => {
    location.archived = true;
  });
  const open = await Groups.find({ 'game._id': gameId, archived: { not: true } }, { fields: ['groupName'] });
  for (const { _id } of open) await archiveLater.soon(_id);
}
