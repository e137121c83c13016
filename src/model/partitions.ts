import type { Document } from '#platform/shared/documents.ts';

/** The operator's own partition. Every customer's record also belongs to it, so that the staff see them all. */
export const TrovelRoot = 'TrovelRoot';

export interface PartitionedDocument extends Document {
  /** The partitions that hold the record. The platform sets the first one on insert. */
  _groupId?: string | string[];
}

/** The partitions of a record; a value that can't be one is none. */
export const partitionsOf = ({ _groupId }: Pick<PartitionedDocument, '_groupId'>): string[] =>
  [_groupId].flat().filter(partition => typeof partition === 'string');

/** The partitions with the operator's among them; a record of the operator alone stays as it is. */
export function withRootPartition(partitions: string | string[] = []): string | string[] {
  if (typeof partitions === 'string') return partitions === TrovelRoot ? partitions : [partitions, TrovelRoot];
  return partitions.includes(TrovelRoot) ? partitions : [...partitions, TrovelRoot];
}

/** The partition of the customer to whom a record belongs; the operator's own for a record of no customer. */
export const customerOf = (record: Pick<PartitionedDocument, '_groupId'>): string =>
  partitionsOf(record).find(partition => partition !== TrovelRoot) ?? TrovelRoot;

/** The partition where a record was made: the others may only see it. */
export const homeOf = (record: Pick<PartitionedDocument, '_groupId'>): string | undefined => partitionsOf(record)[0];
