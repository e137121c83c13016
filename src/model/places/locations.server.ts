import { publication } from '#platform/server/publications.ts';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { hasRole } from '#platform/shared/users.ts';
import { requireRole, visibleRecords } from '../access.ts';
import { GameTypes } from '../content/game-types.ts';
import { customerOf, partitionsOf } from '../partitions.ts';
import { published } from '../published.ts';
import { gameCount } from './location-operations.ts';
import { Games, type Location } from './locations.ts';

gameCount.serve(async (call, gameTypeId, customer) => {
  await requireRole(call, ['root', 'admin'], 403, 'gameCount - Unauthorized');
  const within = customer ? { _groupId: { has: customer } } : {};
  if (gameTypeId) return { gameCount: await Games.count({ gameTypeId, ...within }) };
  return { gameCount: await Games.count(), hasUntyped: await hasUntyped() };
});

async function hasUntyped(): Promise<boolean> {
  const types = await GameTypes.find({}, { fields: ['_groupId'] });
  const seenBy = new Map(types.map(type => [type._id, partitionsOf(type)]));
  const locations = await Games.find({ archived: { not: true } }, { fields: ['gameTypeId', '_groupId'] });
  return locations.some(location => !seenBy.get(location.gameTypeId)?.includes(customerOf(location)));
}

const ofLocation = (...keys: (keyof Location)[]) => keys;

/** Short fields alone: a customer has hundreds of Locations, the staff see those of all, and a screen edits one. */
const listed = [
  ...ofLocation('_groupId', 'gameTypeId', 'gameName', 'gameCenterLatLng', 'gameIconId', 'gameLanguages'),
  ...ofLocation('archived', 'user', 'lastUpdated'),
  'genericProperties.gameTypeIconId' as const,
];

/** The argument of screens that filter by no game type. */
const every = 'all';

const ids = { locationId: orNothing(id), gameTypeId: orNothing(id), partition: orNothing(id) };

publication(published.Games, ids, ({ user }, { locationId, gameTypeId, partition: named }) => {
  const within = hasRole(user, 'root', 'admin') && visibleRecords(user, named);
  if (!within) return [];
  if (locationId) return [Games.query({ _id: locationId, ...within }, { fields: 'all' })];
  const ofType = gameTypeId && gameTypeId !== every ? { gameTypeId } : {};
  return [Games.query({ ...ofType, ...within }, { fields: listed })];
});
