import { collection } from '#platform/shared/collection.ts';
import type { PartitionedDocument } from '../partitions.ts';

/** One attempt of a team at a question. */
export interface Answer extends PartitionedDocument {
  groupId: string;
  teamId: string;
  actionId: string;
  /** The letter, the text, the option's text, or the upload. */
  answer: string;
  correct?: boolean;
  /** Set on insert. */
  createdAt?: Date;
}

export const Answers = collection<Answer>('Answers', { partitioned: true, indexes: ['groupId'] });
