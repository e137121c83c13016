import { collection } from '#platform/shared/collection.ts';
import type { PartitionedDocument } from '../partitions.ts';
import type { AnswerData, Outcome, StepEntry, Verdict } from './progress.ts';

/** One step of the engine, for the game leader to follow. */
export interface LiveLogItem extends PartitionedDocument {
  createdAt: Date;
  groupId: string;
  teamId: string;
  /** The trigger, or the key of a review entry. */
  eventId: string;
  eventStep?: StepEntry;
  data?: AnswerData | Verdict | null;
  validateStepResult: Partial<Outcome>;
  /** The place of the step in its walk. */
  chainIndex: number;
}

export const LiveLogItems = collection<LiveLogItem>('LiveLogItems', {
  partitioned: true,
  indexes: ['groupId', 'teamId'],
});
