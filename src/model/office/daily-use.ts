import { serverWork } from '#platform/shared/server-work.ts';
import type { User } from '#platform/shared/users.ts';

/**
 * What authors use: bytes that they upload, letters that are spoken, copies of games, each of which is long, and letters
 * by which records grow.
 */
export type UsedByAuthors = 'bytes' | 'letters' | 'games' | 'records';

/** Counts an author's use for the customer and refuses too much for one day. The operator's staff may go on. */
export const countForAuthors = serverWork<[what: UsedByAuthors, user: User, more: number]>('countForAuthors');
