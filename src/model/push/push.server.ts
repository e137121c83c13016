import { original } from 'immer';
import { job } from '#platform/server/jobs.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { publication } from '#platform/server/publications.ts';
import { removeAtNight } from '#platform/server/remove-at-night.ts';
import type { ServerSettings } from '#platform/server/server.ts';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import { hasRole } from '#platform/shared/users.ts';
import { refuseUnless, requireRole, visibleRecords } from '../access.ts';
import { GameTypeEventActions } from '../content/actions.ts';
import { elementsOfType } from '../content/elements.ts';
import { GameTypes } from '../content/game-types.ts';
import { withOwnReceivers } from '../content/own-receivers.ts';
import { GameTypeEvents } from '../content/triggers.ts';
import { homeOf, type PartitionedDocument } from '../partitions.ts';
import { hasRandomLocations } from '../places/copy-model.ts';
import { lockOfGroup } from '../places/group-lock.ts';
import { type Group, Groups, lacksEmail } from '../places/groups.ts';
import { Games } from '../places/locations.ts';
import { plannedOrPlaying } from '../play/groups-to-play.server.ts';
import { published } from '../published.ts';
import { type PushedGame, settingsOfType } from './parts.ts';
import { changesByPush, type Holder, languagesAfter } from './push.ts';
import { pushGameElements } from './push-operations.ts';
import { hasOtherContent } from './taking-over.ts';
import { type PushGameElementsParams, type WorkerJob, WorkerJobs } from './worker-jobs.ts';

// A text that differs at a Location may be the Location's own, or an old one: this date tells which.
GameTypes.beforeUpdate((draft, before) => {
  if (hasOtherContent('general', settingsOfType(draft), settingsOfType(before))) draft.contentUpdated = serverNow();
});
GameTypeEvents.beforeUpdate((draft, before) => {
  if (hasOtherContent('events', draft, before)) draft.contentUpdated = serverNow();
});
GameTypeEventActions.beforeUpdate((draft, before) => {
  if (hasOtherContent('actions', draft, before)) draft.contentUpdated = serverNow();
});

/** Gives all parts of the game type, also outside the caller's partition: a missing one would count as removed. */
export async function sourceOf(gameTypeId: string): Promise<PushedGame | undefined> {
  const gameType = await GameTypes.findOne(gameTypeId);
  return gameType && { gameType, ...(await outsidePartitions(() => elementsOfType(gameTypeId))) };
}

/** The game type as the customer of a Location or group gets it. */
export const sourceFor = (holder: PartitionedDocument, { gameType, ...elements }: PushedGame): PushedGame => ({
  ...elements,
  gameType: {
    ...gameType,
    genericProperties: withOwnReceivers(gameType.genericProperties, gameType, homeOf(holder)),
  },
});

export const unarchived = { archived: { not: true } } as const;

/** Each names who asked, also when that account has gone. Only the page that waits for it reads it. */
removeAtNight(WorkerJobs, () => ({ status: 'COMPLETE', created: { lt: new Date(serverNow() - 30 * dayMs) } }));

pushGameElements.serve(async (call, attributesCollection, gameIds, gameTypeId, actionId, pushToGroups) => {
  const what = `GameTypeId ${gameTypeId} to GameId (Location) ${gameIds} (Action: ${actionId || false})`;
  call.server?.log(`START PUSH ${what}`);
  const user = await requireRole(call, ['root', 'admin'], 403, 'pushGameElements - Unauthorized');
  refuseUnless(!!(await GameTypes.findOne(gameTypeId)), 404, 'No application found for given ID');
  const now = new Date(serverNow());
  const jobId = await WorkerJobs.insert({
    type: 'PushGameElements',
    status: 'PENDING',
    methodParams: { attributesCollection, gameIds, gameTypeId, actionId, pushToGroups: !!pushToGroups },
    user: { ...user, role: (user.roles ?? []).map(({ role }) => role) },
    created: now,
    lastUpdated: now,
  });
  await begin.soon(jobId);
  call.server?.log(`END PUSH ${what}`);
  return jobId;
});

// Every Location and every group is a short job of its own, one after another: players on the same server hardly notice.
// The jobs see what the requester's customer may see.

interface Target {
  jobId: string;
  /** The place of the Location in the job's list. */
  place: number;
  /** A group of the Location; without it the Location itself. */
  groupId?: string;
  /** The push to this target has failed before: it is tried again by itself, so that the others don't wait. */
  isApart?: boolean;
}

/** Whether this server carries out pushes: a worker does where there is one. */
export const leftToWorker = ({ public: shown, private: hidden }: ServerSettings) =>
  !shown.WORKER_URL || !!hidden.IS_WORKER;

const groupsOf = ({ gameIds, gameTypeId }: PushGameElementsParams) => ({
  'game._id': { in: gameIds },
  'game.gameTypeId': gameTypeId,
  ...unarchived,
});

const begin = job<string>(
  'begin to push',
  async jobId => {
    const params = (await WorkerJobs.findOne(jobId))?.methodParams;
    if (!params) return;
    const { gameIds, pushToGroups } = params;
    const groups = pushToGroups ? await Groups.count(groupsOf(params)) : 0;
    await WorkerJobs.update(jobId, draft => {
      Object.assign(draft, { status: 'RUNNING', progress: { total: gameIds.length + groups, done: 0 } });
    });
    const isEmpty = !gameIds.length;
    if (!isEmpty) await pushNext.soon({ jobId, place: 0 });
    await note(jobId, { done: 0, opened: isEmpty ? 0 : 1 });
  },
  { runsWith: leftToWorker },
);

/** Counts the targets that are done, and the jobs for which the push still waits. */
const note = (jobId: string, { done, opened }: { done: number; opened: number }) =>
  WorkerJobs.update(jobId, push => {
    const progress = { total: 0, ...push.progress, done: (push.progress?.done ?? 0) + done };
    push.open = (push.open ?? 0) + opened;
    push.lastUpdated = new Date(serverNow());
    const isOver = push.open === 0;
    if (isOver) push.status = 'COMPLETE';
    // Groups come and go while a push runs, so its total follows them.
    push.progress = isOver ? { ...progress, total: progress.done } : progress;
  });

const pushNext = job<Target>(
  'push',
  async (present, { attempt }) => {
    const { jobId, place, groupId, isApart } = present;
    const push = await WorkerJobs.findOne(jobId);
    if (!push) return;
    const { methodParams: params } = push;
    const isPutOff = attempt > 1 && !isApart;
    if (isPutOff) await pushNext.soon({ ...present, isApart: true });
    else await (groupId ? pushToGroup(groupId, params) : pushToLocation(params.gameIds[place] ?? '', params));
    const next = isApart ? undefined : await after(present, push);
    if (next) await pushNext.soon(next);
    await note(jobId, { done: isPutOff ? 0 : 1, opened: (isPutOff ? 1 : 0) - (next ? 0 : 1) });
  },
  { runsWith: leftToWorker, lock: ({ jobId, groupId }) => (groupId ? lockOfGroup(groupId) : `push ${jobId}`) },
);

/** The next Location; after the last one the next group: those that play, those that are planned, then all others. */
async function after({ jobId, place, groupId = '' }: Target, push: WorkerJob): Promise<Target | undefined> {
  const { gameIds, pushToGroups } = push.methodParams;
  if (place + 1 < gameIds.length) return { jobId, place: place + 1 };
  if (!pushToGroups) return undefined;
  const first = push.firstGroups ?? (await chooseFirstGroups(push));
  const at = push.firstGroups ? first.indexOf(groupId) : -1;
  const isPastFirst = !!push.firstGroups && !!groupId && at < 0;
  const next = isPastFirst ? undefined : first[at + 1];
  const found = next ?? (await nextOther(push, first, isPastFirst ? groupId : ''));
  return found ? { jobId, place, groupId: found } : undefined;
}

async function chooseFirstGroups({ _id, methodParams }: WorkerJob): Promise<string[]> {
  const among = await plannedOrPlaying(groupsOf(methodParams));
  const groups = await Groups.find(among, { fields: ['activated'], sort: { _id: 1 } });
  const playing = groups.filter(({ activated }) => activated);
  const firstGroups = [...new Set([...playing, ...groups])].map(({ _id }) => _id);
  await WorkerJobs.update(_id, push => {
    push.firstGroups = firstGroups;
  });
  return firstGroups;
}

async function nextOther({ methodParams }: WorkerJob, first: string[], reached: string): Promise<string | undefined> {
  const later = { and: [groupsOf(methodParams), { _id: { gt: reached } }] };
  for await (const { _id } of oneByOne(Groups, later, { fields: ['groupName'], limit: 10 })) {
    if (!first.includes(_id)) return _id;
  }
  return undefined;
}

async function pushToLocation(gameId: string, push: PushGameElementsParams): Promise<void> {
  const source = await sourceOf(push.gameTypeId);
  if (!source) return;
  await Games.update({ _id: gameId, gameTypeId: push.gameTypeId, ...unarchived }, draft => {
    const before = original(draft);
    const changes = before && changesByPush(before, sourceFor(before, source), push, 'Location');
    if (changes && Object.keys(changes).length) Object.assign(draft, changes, { lastUpdated: serverNow() });
  });
}

/** The calling job holds the group's lock, so the group stays as it was read. */
async function pushToGroup(groupId: string, push: PushGameElementsParams): Promise<void> {
  const [source, group] = [await sourceOf(push.gameTypeId), await Groups.findOne({ _id: groupId, ...unarchived })];
  if (!source || !group) return;
  const changes = changesByPush(group.game, sourceFor(group, source), push, holderOf(group));
  if (!Object.keys(changes).length) return;
  await Groups.update(groupId, draft => {
    if (changes.gameLanguages) draft.groupLanguages = languagesAfter(group, changes.gameLanguages);
    Object.assign(draft.game, changes);
    if (lacksEmail(draft, draft.game.genericProperties)) draft.groupFields = [...(draft.groupFields ?? []), 'email'];
    draft.lastUpdated = serverNow();
    if (!group.activated) draft.hasRandomLocations = hasRandomLocations({ ...group.game, ...changes });
  });
}

export const holderOf = ({ activated }: Group): Holder => (activated ? 'group in play' : 'group');

publication(
  published.WorkerJobs,
  { jobId: orNothing(id), partition: orNothing(id) },
  ({ user }, { jobId, partition: named }) => {
    const visible = hasRole(user, 'root', 'admin') && visibleRecords(user, named);
    if (!jobId || !visible) return [];
    // A push that the staff ask for stays their own job, whichever customer they look at.
    const within = hasRole(user, 'root') ? {} : visible;
    return [WorkerJobs.query({ _id: jobId, ...within }, { fields: ['type', 'status', 'progress'] })];
  },
);
