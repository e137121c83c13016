import { serverNow } from '#platform/shared/clock.ts';
import type { Draft } from '#platform/shared/documents.ts';
import type { Call } from '#platform/shared/operation.ts';
import { refuseUnless } from '../access.ts';
import { ownGameType } from './ownership.ts';
import type { Property } from './properties.ts';
import type { Trigger } from './triggers.ts';

type Element = Trigger | Property;

/** The order in which authors see elements: new ones have no place yet, and stand before the others. */
export const inOrder = { sort: { seq: 1, created: 1 } } as const;

/** Refuses unless there are elements, all of them in game types that the caller may change. */
export async function requireOwnElements(call: Call, elements: readonly Pick<Element, 'gameTypeId'>[]): Promise<void> {
  const owners = [...new Set(elements.map(({ gameTypeId }) => gameTypeId))];
  const own = await Promise.all(owners.map(gameTypeId => ownGameType(call, gameTypeId)));
  refuseUnless(
    own.length > 0 && own.every(Boolean),
    403,
    'Unauthorized action - GameType not found or you are not authorized to edit it',
  );
}

/** Gives each element the place that its id has in the list. */
export function inOrderOf(ids: readonly string[]) {
  const places = new Map(ids.map((id, place) => [id, place]));
  const now = serverNow();
  return (element: Draft<Pick<Element, '_id' | 'seq' | 'lastUpdated' | 'version'>>): void => {
    element.seq = places.get(element._id);
    element.lastUpdated = now;
    element.version += 1;
  };
}
