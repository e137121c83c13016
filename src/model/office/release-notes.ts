import { text } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';

export interface ReleaseNote {
  /** No two notes have the same. */
  version: string;
  caption: string;
  /** The phone apps have to be updated. */
  breaking: boolean;
  /** Markdown that may hold HTML. */
  description: string;
}

/** What is new for customers, the latest first, in one of the languages of the back office. */
export const getReleaseUpdates = serverOperation('getReleaseUpdates', [text(0, 10)], answers<ReleaseNote[]>());
