import { buffer } from 'node:stream/consumers';
import { promisify } from 'node:util';
import { deflate, inflate } from 'node:zlib';
import { log } from '#platform/server/log.ts';
import { closeToVisitors } from '#platform/server/storage/file-storage.ts';
import { storage } from '#platform/server/storage/storage.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { Group } from '../places/groups.ts';
import { type Answer, Answers } from '../play/answers.ts';
import { type LiveLogItem, LiveLogItems } from '../play/live-log.ts';
import { storageFolders } from '../storage-folders.ts';

/** The records of a played group: each step of its teams and each of their answers, the newest first. */
export interface PlayedRecords {
  steps: LiveLogItem[];
  answers: Answer[];
}

const { logs, answers } = storageFolders;
// A group's id is no secret, and leads to the files of both.
closeToVisitors(logs);
closeToVisitors(answers);

const logsKey = (groupId: string) => `${logs}${groupId}/log-${groupId}`;
const answersKey = (groupId: string) => `${answers}${groupId}/answers-${groupId}`;

async function store(key: string, records: readonly Document[]): Promise<void> {
  await storage().put(key, await promisify(deflate)(JSON.stringify(records)), 'text/plain');
}

/** Reads stored records. Their dates were written as texts. */
async function read<T extends { createdAt?: Date }>(key: string): Promise<T[]> {
  const stored = await storage().read(key);
  if (!stored) return [];
  const records = JSON.parse((await promisify(inflate)(await buffer(stored))).toString()) as T[];
  return records.map(record => ({ ...record, createdAt: record.createdAt && new Date(record.createdAt) }));
}

export async function archiveLogs(groupId: string, items: readonly LiveLogItem[]): Promise<void> {
  log('Start archiving logs for', { groupId });
  await store(logsKey(groupId), items);
}

export async function archiveAnswers(groupId: string, given: readonly Answer[]): Promise<void> {
  log('Start archiving answers for', { groupId });
  await store(answersKey(groupId), given);
}

/** The records of a group that isn't archived yet. */
const liveRecords = async (groupId: string): Promise<PlayedRecords> => ({
  steps: await LiveLogItems.find({ groupId }),
  answers: await Answers.find({ groupId }, { sort: { createdAt: -1 } }),
});

/** The order of the console: one happening plays several steps of a chain in the same moment. */
const newestStepFirst = (a: LiveLogItem, b: LiveLogItem): number =>
  Number(b.createdAt) - Number(a.createdAt) || b.chainIndex - a.chainIndex;

function joined<T extends Document>(newer: readonly T[], older: readonly T[]): T[] {
  const ids = new Set(newer.map(({ _id }) => _id));
  return [...newer, ...older.filter(({ _id }) => !ids.has(_id))];
}

/** All records of a group, in the database or in the storage. */
export async function playedRecords({ _id, archived }: Group): Promise<PlayedRecords> {
  const live = await liveRecords(_id);
  return {
    steps: joined(live.steps, archived ? await read(logsKey(_id)) : []).sort(newestStepFirst),
    answers: joined(live.answers, archived ? await read(answersKey(_id)) : []),
  };
}

/** Stores all records of a group, and gives what is stored. */
export async function archiveRecords(group: Group): Promise<PlayedRecords> {
  const records = await playedRecords(group);
  const stored = [archiveLogs(group._id, records.steps), archiveAnswers(group._id, records.answers)];
  // No file of this try may arrive after a later one's.
  await Promise.allSettled(stored);
  await Promise.all(stored);
  return records;
}
