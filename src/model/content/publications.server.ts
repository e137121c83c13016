import { publication, type Reader } from '#platform/server/publications.ts';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { hasRole } from '#platform/shared/users.ts';
import { visibleRecords } from '../access.ts';
import { published } from '../published.ts';
import { GameTypeEventActions } from './actions.ts';
import { GameTypes } from './game-types.ts';
import { GameTypeProperties } from './properties.ts';
import { GameTypeEvents } from './triggers.ts';

/** Authors read the games of their customer: the partition that they see, without the fields for the staff alone. */
function authorsView<const Field extends string>(
  { user }: Reader,
  named: string | null | undefined,
  hidden: readonly Field[],
) {
  const within = hasRole(user, 'root', 'admin') && visibleRecords(user, named);
  return within && ({ within, shown: { fields: hasRole(user, 'root') ? 'all' : { without: hidden } } } as const);
}

publication(published.GameTypes, { partition: orNothing(id) }, (reader, { partition }) => {
  // With whom a game is shared concerns the staff alone.
  const view = authorsView(reader, partition, ['_groupId', 'gameTypePublicUsers']);
  return view ? [GameTypes.query(view.within, view.shown)] : [];
});

const parts = [
  [published.GameTypeProperties, GameTypeProperties],
  [published.GameTypeEvents, GameTypeEvents],
  [published.GameTypeEventActions, GameTypeEventActions],
] as const;
for (const [name, collection] of parts) {
  publication(name, { gameTypeId: orNothing(id), partition: orNothing(id) }, (reader, { gameTypeId, partition }) => {
    const view = authorsView(reader, partition, ['_groupId']);
    return view && gameTypeId ? [collection.query({ gameTypeId, ...view.within }, view.shown)] : [];
  });
}
