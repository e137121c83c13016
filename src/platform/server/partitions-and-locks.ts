import type { Collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { commitAlone, lockOnServer } from '#platform/shared/server-work.ts';
import { type User, Users } from '#platform/shared/users.ts';
import { type DataSpace, partitionName, rebound, serverRunning } from './running.ts';

/** What server code may ask of the running work: its customer's data space, its transaction, and locks in it. */

/** The partition to which the running work is bound; null outside partitions. */
export const currentPartition = (): string | null => partitionName(serverRunning().partition);

let spaceOf = (user: User): DataSpace => user.group ?? '';

/** Says what an account's calls and requests see, where that isn't all that its partition holds. */
export function bindAccounts(rule: typeof spaceOf): void {
  spaceOf = rule;
}

/** An account without a partition sees no customer's documents. */
export const spaceOfAccount = (user: User | undefined): DataSpace => (user ? spaceOf(user) : '');

/** The partition of an account; empty, and so without a document, when it has none. */
export const partitionOf = async (userId: string): Promise<string> => (await Users.findOne(userId))?.group ?? '';

export const inPartition = <T>(partition: string, work: () => Promise<T>): Promise<T> =>
  rebound({ partition, customer: partition || null }, work);

/** Runs work that sees only what was made in a partition, not what others let it see. */
export const whereMade = <T>(partition: string, work: () => Promise<T>): Promise<T> =>
  rebound({ partition: { madeIn: partition }, customer: partition || null }, work);

export const inPartitionOf = async <T>(userId: string, work: () => Promise<T>): Promise<T> =>
  inPartition(await partitionOf(userId), work);

/** Runs work that sees the documents of all customers, and still works for the same one. */
export const outsidePartitions = <T>(work: () => Promise<T>): Promise<T> => rebound({ partition: null }, work);

interface Partitioned extends Document {
  _groupId?: string | string[];
}

async function changePartitions<T extends Partitioned>(
  collection: Collection<T>,
  id: string,
  changed: (partitions: readonly string[]) => string[],
): Promise<void> {
  await outsidePartitions(() =>
    collection.update(id, draft => {
      const document = draft as Partitioned;
      const partitions = document._groupId === undefined ? [] : [document._groupId].flat();
      const next = changed(partitions);
      if (next.length !== partitions.length) document._groupId = next;
    }),
  );
}

/** Lets a further partition see the document. */
export const addToPartition = <T extends Partitioned>(collection: Collection<T>, id: string, partition: string) =>
  changePartitions(collection, id, partitions => [...new Set([...partitions, partition])]);

export const removeFromPartition = <T extends Partitioned>(collection: Collection<T>, id: string, partition: string) =>
  changePartitions(collection, id, partitions => partitions.filter(other => other !== partition));

/** Runs work that happens whole or not at all; inside a transaction it is part of that one, in a call of stages one of them. */
export function transaction<T>(work: () => Promise<T>): Promise<T> {
  const { transaction, server, partition, userId, stages } = serverRunning();
  if (transaction) return work();
  return stages ? (commitAlone(work) as Promise<T>) : server.transaction(work, { partition, userId });
}

/** Holds a lock until the running transaction ends. Whatever changes a group or its teams holds the group's first. */
export function lock(name: string): Promise<void> {
  const { transaction } = serverRunning();
  if (!transaction) throw new Error('A lock ends with its transaction, and there is none.');
  return transaction.lock(name);
}
lockOnServer.serve(lock);

/** Runs once the running transaction has committed, or at once when there is none; never when it fails. */
export function afterCommit(work: () => unknown): void {
  const { transaction, server, partition, customer, userId } = serverRunning();
  const bound = () => server.run(work, { partition, customer, userId });
  if (transaction) transaction.afterCommit.push(bound);
  else server.runAside(bound);
}
