import { publication, type Reader } from '#platform/server/publications.ts';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { hasRole } from '#platform/shared/users.ts';
import { visibleRecords } from '../access.ts';
import { published } from '../published.ts';
import { GameTypeEventActions } from './actions.ts';
import { type GameType, type GameTypeSettings, GameTypes } from './game-types.ts';
import { GameTypeProperties } from './properties.ts';
import { GameTypeEvents } from './triggers.ts';

/** The records of their customer that authors see. */
const seenByAuthor = ({ user }: Reader, named: string | null | undefined) =>
  hasRole(user, 'root', 'admin') && visibleRecords(user, named);

/** All fields, for others than the staff without these. */
const allBut = <const Field extends string>(hidden: readonly Field[], { user }: Reader) =>
  ({ fields: hasRole(user, 'root') ? 'all' : { without: hidden } }) as const;

const ofType = (...keys: (keyof GameType)[]) => keys;
const ofSettings = (...keys: (keyof GameTypeSettings)[]) => keys.map(key => `genericProperties.${key}` as const);

/** Short fields alone: the staff see the game types of all customers at once, and each may have books of texts. */
const listed = [
  ...ofType('gameTypeName', 'user', 'gameTypePushToAll'),
  ...ofSettings('gameTypeIconId', 'gameTypeTheme', 'gameTypeLanguages', 'gameTypeBillingTag', 'gameTypeNoGps'),
];

publication(published.GameTypes, { partition: orNothing(id) }, (reader, { partition }) => {
  const within = seenByAuthor(reader, partition);
  return within ? [GameTypes.query(within, { fields: listed })] : [];
});

const parts = [
  [published.GameTypeProperties, GameTypeProperties],
  [published.GameTypeEvents, GameTypeEvents],
  [published.GameTypeEventActions, GameTypeEventActions],
] as const;
for (const [name, collection] of parts) {
  publication(name, { gameTypeId: orNothing(id), partition: orNothing(id) }, (reader, { gameTypeId, partition }) => {
    const within = seenByAuthor(reader, partition);
    if (!within || !gameTypeId) return [];
    const own = collection.query({ gameTypeId, ...within }, allBut(['_groupId'], reader));
    if (collection !== GameTypeEvents) return [own];
    // Whoever edits a game type reads its triggers, and gets the rest of it with them. With whom it is shared concerns the
    // staff alone.
    return [own, GameTypes.query({ _id: gameTypeId, ...within }, allBut(['_groupId', 'gameTypePublicUsers'], reader))];
  });
}
