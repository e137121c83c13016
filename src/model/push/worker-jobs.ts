import { collection } from '#platform/shared/collection.ts';
import type { User } from '#platform/shared/users.ts';
import type { PartitionedDocument } from '../partitions.ts';

/** The game type's own settings, and its three kinds of elements. */
export const pushedKinds = ['general', 'properties', 'events', 'actions'] as const;
export type PushedKind = (typeof pushedKinds)[number];

export interface PushedFields {
  type: PushedKind;
  /** Names of fields. */
  attributes: string[];
  /**
   * Those that the author picked: they replace what copies have of their own. The others go only where the game type has
   * changed them since. Pages of the release before don't tell: then nothing is picked, so that Locations keep their own.
   */
  picked?: string[];
}

/** What an author asked to copy from a game type to its Locations. */
export interface PushGameElementsParams {
  attributesCollection: PushedFields[];
  gameIds: string[];
  gameTypeId: string;
  /** One action alone; all elements when empty. */
  actionId?: string | null;
  pushToGroups: boolean;
}

export interface WorkerJob extends PartitionedDocument {
  type: 'PushGameElements';
  status: 'PENDING' | 'RUNNING' | 'COMPLETE';
  methodParams: PushGameElementsParams;
  /** Who asked. */
  user: User & { role: string[] };
  progress?: { total: number; done: number };
  /** Jobs for which the push still waits: the row of its steps, and each step that failed at first. */
  open?: number;
  /** The groups that get the changes before all others; known when the Locations have theirs. */
  firstGroups?: string[];
  created: Date;
  lastUpdated: Date;
}

export const WorkerJobs = collection<WorkerJob>('WorkerJobs', {
  partitioned: true,
  indexes: ['status'],
  heavy: ['firstGroups'],
});
