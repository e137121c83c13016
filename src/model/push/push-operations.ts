import { z } from 'zod';
import { flag, id, orNothing } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';
import type { Location } from '../places/locations.ts';
import type { Lacks } from './lacks.ts';
import { pushedKinds } from './worker-jobs.ts';

/** Copies what an author has changed to Locations, in the background, and gives the id of the job that tells how far it is. */
export const pushGameElements = serverOperation(
  'pushGameElements',
  [
    z.array(
      z.object({ type: z.enum(pushedKinds), attributes: z.array(z.string()), picked: z.array(z.string()).optional() }),
    ),
    z.array(id),
    id,
    orNothing(id),
    orNothing(flag),
  ],
  answers<string>(),
);

export type PushableLocation = Pick<Location, '_id' | 'gameName'>;

/** A Location that lacks changes, or some of whose groups do that are planned or play. */
export interface OutdatedLocation extends PushableLocation {
  lacks: Lacks;
  /** How many groups that haven't begun lack changes. */
  groups: number;
  /** The names of the groups that have begun and lack changes; servers of the version before don't tell. */
  playing?: string[];
  /** The fields that all these groups lack. */
  groupsLack: Lacks;
}

/** The changes of a game type that its Locations lack. */
export interface PushUpdates {
  /** The Locations that lack anything, themselves or in their groups. */
  all: OutdatedLocation[];
  general: boolean;
  properties: boolean;
  events: boolean;
  /** The ids of the actions. */
  actions: string[];
  /**
   * The Locations that hold an older copy of this one action, and how many of those that can't get it alone: they lack a
   * trigger or a property which it names. Servers of the version before don't tell the latter.
   */
  singleAction: { count: number; ids: string[]; waiting?: number };
}

/**
 * Takes the id of a game type, or of the one action. The third argument follows from the first. With a customer it tells
 * of their Locations alone, where the staff would get those of all.
 */
export const checkPushUpdatesAvailable = serverOperation(
  'checkPushUpdatesAvailable',
  [z.enum(['all', ...pushedKinds, 'singleAction']), id, orNothing(flag), orNothing(id)],
  answers<PushUpdates[keyof PushUpdates]>(),
  // The operation reads whole Locations, which takes a while.
  { letsNextStart: true },
);
