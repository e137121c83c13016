import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { setImmediate as othersTurn } from 'node:timers/promises';
import { createDeflate, createInflate } from 'node:zlib';
import { log } from '#platform/server/log.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { inPortions, partsOf, sortedInPortions } from '#platform/server/portions.ts';
import { closeToVisitors } from '#platform/server/storage/file-storage.ts';
import { storage } from '#platform/server/storage/storage.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { Group } from '../places/groups.ts';
import { type Answer, Answers } from '../play/answers.ts';
import { type LiveLogItem, LiveLogItems } from '../play/live-log.ts';
import { storageFolders } from '../storage-folders.ts';

/** The records of a played group: each step of its teams and each of their answers, the newest first. */
export interface PlayedRecords {
  steps: readonly LiveLogItem[];
  answers: readonly Answer[];
}

const { logs, answers } = storageFolders;
// A group's id is no secret, and leads to the files of both.
closeToVisitors(logs);
closeToVisitors(answers);

const logsKey = (groupId: string) => `${logs}${groupId}/log-${groupId}`;
const answersKey = (groupId: string) => `${answers}${groupId}/answers-${groupId}`;

/** A list with a line for each record: that of a game which goes on for years is longer than any text can be. */
async function* written(records: readonly Document[]): AsyncGenerator<string> {
  let before = '[';
  for (const some of partsOf(records, 100)) {
    yield before + some.map(record => JSON.stringify(record)).join(',\n');
    before = ',\n';
    await othersTurn();
  }
  yield records.length ? ']' : '[]';
}

async function store(key: string, records: readonly Document[]): Promise<void> {
  const compressed = await pipeline(Readable.from(written(records)), createDeflate(), buffer);
  await storage().put(key, compressed, 'text/plain');
}

/** The records of such a list. Earlier versions wrote all of them in one line. */
async function recordsIn<T>(chunks: AsyncIterable<Buffer>): Promise<T[]> {
  const records: T[] = [];
  let line: Buffer[] = [];
  const take = () => {
    const text = Buffer.concat(line).toString();
    line = [];
    // Each ends with a comma, or with the list.
    for (const record of JSON.parse(`[${text.slice(text.startsWith('[') ? 1 : 0, -1)}]`)) records.push(record);
  };
  for await (const chunk of chunks) {
    let from = 0;
    for (let end = chunk.indexOf('\n'); end >= 0; end = chunk.indexOf('\n', from)) {
      line.push(chunk.subarray(from, end));
      take();
      from = end + 1;
    }
    line.push(chunk.subarray(from));
  }
  take();
  return records;
}

/** Dates come back as the texts that they were written as. */
async function read<T extends { createdAt?: Date }>(key: string): Promise<T[]> {
  const stored = await storage().read(key);
  if (!stored) return [];
  const records = await pipeline(stored, createInflate(), chunks => recordsIn<T>(chunks));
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

/** How many records the database is asked for at a time: months of play would hold up everybody else's questions. */
const atOnce = 5000;

async function listOf<T>(records: AsyncIterable<T>): Promise<T[]> {
  const list: T[] = [];
  for await (const record of records) list.push(record);
  return list;
}

const newestFirst = (a: Answer, b: Answer): number => Number(b.createdAt ?? 0) - Number(a.createdAt ?? 0);

/** The order of the console: one happening plays several steps of a chain in the same moment. */
const newestStepFirst = (a: LiveLogItem, b: LiveLogItem): number =>
  Number(b.createdAt) - Number(a.createdAt) || b.chainIndex - a.chainIndex;

async function joined<T extends Document>(newer: readonly T[], older: readonly T[]): Promise<T[]> {
  const records = new Map<string, T>();
  await inPortions(older, record => records.set(record._id, record));
  await inPortions(newer, record => records.set(record._id, record));
  return [...records.values()];
}

/** All records of a group, in the database or in the storage. */
export async function playedRecords({ _id, archived }: Group): Promise<PlayedRecords> {
  const ofGroup = { groupId: _id };
  const walked: LiveLogItem[] = await listOf(oneByOne(LiveLogItems, ofGroup, { limit: atOnce }));
  const answered: Answer[] = await listOf(oneByOne(Answers, ofGroup, { limit: atOnce }));
  const steps = await joined(walked, archived ? await read(logsKey(_id)) : []);
  const given = await joined(answered, archived ? await read(answersKey(_id)) : []);
  return {
    steps: await sortedInPortions(steps, newestStepFirst),
    answers: await sortedInPortions(given, newestFirst),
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
