import { original } from 'immer';
import { job } from '#platform/server/jobs.ts';
import { publication } from '#platform/server/publications.ts';
import type { ServerSettings } from '#platform/server/server.ts';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { hasRole } from '#platform/shared/users.ts';
import { refuseUnless, requireRole, visiblePartition } from '../access.ts';
import { GameTypeEventActions } from '../content/actions.ts';
import { elementsOfType } from '../content/elements.ts';
import { GameTypes } from '../content/game-types.ts';
import { GameTypeEvents } from '../content/triggers.ts';
import { type PushGameElementsParams, pushedKinds, WorkerJobs } from '../office/worker-jobs.ts';
import { hasRandomLocations } from './copy-model.ts';
import { Groups } from './groups.ts';
import { Games, type Location } from './locations.ts';
import { changesByPush, hasOtherContent, outdated, type Source, settingsOfType } from './push.ts';
import {
  checkPushUpdatesAvailable,
  type PushableLocation,
  type PushUpdates,
  pushGameElements,
} from './push-operations.ts';

// A text that differs at a Location may be the Location's own, or an old one: this date tells which.
GameTypes.beforeUpdate((draft, before) => {
  if (hasOtherContent('general', settingsOfType(draft), settingsOfType(before))) draft.contentUpdated = Date.now();
});
GameTypeEvents.beforeUpdate((draft, before) => {
  if (hasOtherContent('events', draft, before)) draft.contentUpdated = Date.now();
});
GameTypeEventActions.beforeUpdate((draft, before) => {
  if (hasOtherContent('actions', draft, before)) draft.contentUpdated = Date.now();
});

async function sourceOf(gameTypeId: string): Promise<Source | undefined> {
  const gameType = await GameTypes.findOne(gameTypeId);
  return gameType && { gameType, ...(await elementsOfType(gameTypeId)) };
}

// The request is one record; carrying it out is many short jobs. They see what the requester's customer may see.

interface Step {
  jobId: string;
  gameId: string;
  /** A group of the Location; without it the Location itself. */
  groupId?: string;
  /** It failed before: nothing waits for it. */
  isApart?: boolean;
}

const unarchived = { archived: { not: true } } as const;

pushGameElements.serve(async (call, attributesCollection, gameIds, gameTypeId, actionId, pushToGroups) => {
  const what = `GameTypeId ${gameTypeId} to GameId (Location) ${gameIds} (Action: ${actionId || false})`;
  call.server?.log(`START PUSH ${what}`);
  const user = await requireRole(call, ['root', 'admin'], 403, 'pushGameElements - Unauthorized');
  refuseUnless(!!(await GameTypes.findOne(gameTypeId)), 404, 'No application found for given ID');
  const now = new Date();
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

const groupsOf = (gameIds: readonly string[], { gameTypeId }: PushGameElementsParams) => ({
  'game._id': { in: gameIds },
  'game.gameTypeId': gameTypeId,
  ...unarchived,
});

/** A worker does this if there is one. */
const runsWith = ({ public: shown, private: hidden }: ServerSettings) => !shown.WORKER_URL || !!hidden.IS_WORKER;

const begin = job<string>(
  'begin to push',
  async jobId => {
    const push = await WorkerJobs.findOne(jobId);
    if (!push) return;
    const gameIds = [...new Set(push.methodParams.gameIds)];
    const groups = push.methodParams.pushToGroups ? await Groups.count(groupsOf(gameIds, push.methodParams)) : 0;
    await WorkerJobs.update(jobId, draft => {
      Object.assign(draft, { status: 'RUNNING', progress: { total: gameIds.length + groups, done: 0 }, open: 0 });
    });
    await note(jobId, 0, gameIds.length);
    for (const gameId of gameIds) await step.soon({ jobId, gameId });
  },
  { runsWith },
);

/** Counts finished steps, and Locations that begin or end. The last one ends the job. */
const note = (jobId: string, done: number, opened: number) =>
  WorkerJobs.update(jobId, push => {
    const { total, done: before } = push.progress ?? { total: 0, done: 0 };
    push.open = (push.open ?? 0) + opened;
    // Groups may have been made meanwhile.
    push.progress = { total: Math.max(total, before + done), done: before + done };
    push.lastUpdated = new Date();
    if (push.open > 0) return;
    push.status = 'COMPLETE';
    push.progress.done = push.progress.total;
  });

const step = job<Step>(
  'push',
  async ({ jobId, gameId, groupId, isApart }, { attempt }) => {
    const push = await WorkerJobs.findOne(jobId);
    if (!push) return;
    const { methodParams } = push;
    const isPutOff = attempt > 1 && !isApart;
    if (isPutOff) await step.soon({ jobId, gameId, groupId, isApart: true });
    else await (groupId ? pushToGroup(groupId, methodParams) : pushToLocation(gameId, methodParams));

    const after = groupId ? { _id: { gt: groupId } } : {};
    const goesOn = methodParams.pushToGroups && !isApart;
    const next = goesOn
      ? await Groups.findOne({ ...groupsOf([gameId], methodParams), ...after }, { sort: { _id: 1 } })
      : undefined;
    if (next) await step.soon({ jobId, gameId, groupId: next._id });
    await note(jobId, isPutOff ? 0 : 1, (isPutOff ? 1 : 0) - (next ? 0 : 1));
  },
  { runsWith, lock: ({ gameId, groupId }) => (groupId ? `group ${groupId}` : `push to ${gameId}`) },
);

async function pushToLocation(gameId: string, push: PushGameElementsParams): Promise<void> {
  const source = await sourceOf(push.gameTypeId);
  if (!source) return;
  await Games.update({ _id: gameId, gameTypeId: push.gameTypeId, ...unarchived }, draft => {
    const before = original(draft);
    const changes = before && changesByPush(before, source, push, 'Location');
    if (changes && Object.keys(changes).length) Object.assign(draft, changes, { lastUpdated: Date.now() });
  });
}

/** The step holds the group's lock, so nobody changes it meanwhile. */
async function pushToGroup(groupId: string, push: PushGameElementsParams): Promise<void> {
  const [source, group] = [await sourceOf(push.gameTypeId), await Groups.findOne({ _id: groupId, ...unarchived })];
  if (!source || !group) return;
  const changes = changesByPush(group.game, source, push, group.activated ? 'group in play' : 'group');
  if (!Object.keys(changes).length) return;
  await Groups.update(groupId, draft => {
    Object.assign(draft.game, changes);
    draft.lastUpdated = Date.now();
    if (!group.activated) draft.hasRandomLocations = hasRandomLocations({ ...group.game, ...changes });
  });
}

/** The Locations of a game type one after another: each is large, and there may be hundreds. */
async function* locationsOf(gameTypeId: string): AsyncGenerator<Location> {
  for (let after = ''; ; ) {
    const some = await Games.find({ gameTypeId, ...unarchived, _id: { gt: after } }, { sort: { _id: 1 }, limit: 10 });
    yield* some;
    const last = some.at(-1);
    if (!last) return;
    after = last._id;
  }
}

async function singleActionUpdates(actionId: string): Promise<PushUpdates['singleAction']> {
  const action = await GameTypeEventActions.findOne(actionId);
  const source = action && (await sourceOf(action.gameTypeId));
  refuseUnless(!!source, 404, `No action found for given ID ${actionId}`);
  const ids: string[] = [];
  for await (const location of locationsOf(source.gameType._id)) {
    const holdsIt = location.actions.some(({ _id }) => _id === actionId);
    if (holdsIt && outdated(location, source, 'actions').includes(actionId)) ids.push(location._id);
  }
  return { count: ids.length, ids };
}

checkPushUpdatesAvailable.serve(async (call, scope, askedId) => {
  await requireRole(call, ['root', 'admin'], 403, 'checkPushUpdatesAvailable - Unauthorized');
  if (scope === 'singleAction') return singleActionUpdates(askedId);
  const source = await sourceOf(askedId);
  refuseUnless(!!source, 404, 'No application found for given ID');
  const kinds = scope === 'all' ? pushedKinds : [scope];
  const locations: PushableLocation[] = [];
  const ids = new Set<string>();
  for await (const location of locationsOf(askedId)) {
    const found = kinds.flatMap(kind => outdated(location, source, kind));
    if (found.length) locations.push({ _id: location._id, gameName: location.gameName });
    for (const one of found) ids.add(one);
  }
  if (scope === 'all') return locations;
  return scope === 'actions' ? [...ids] : ids.size > 0;
});

publication('WorkerJobs', [orNothing(id), orNothing(id)], ({ user }, jobId, named) => {
  const partition = hasRole(user, 'root', 'admin') && visiblePartition(user, named);
  if (!jobId || !partition) return [];
  return [WorkerJobs.query({ _id: jobId, _groupId: { has: partition } }, { fields: ['type', 'status', 'progress'] })];
});
