import type { DerivedQuery } from '#platform/server/live/engine.ts';
import { publication, type Reader } from '#platform/server/publications.ts';
import { id, orNothing } from '#platform/shared/arguments.ts';
import type { Query } from '#platform/shared/collection.ts';
import type { Document, Filter } from '#platform/shared/documents.ts';
import { valueAt } from '#platform/shared/filters.ts';
import { hasRole, hasRoleFor } from '#platform/shared/users.ts';
import { type VisibleRecords, visibleRecords } from '../access.ts';
import { shownIcons } from '../content/shown-icons.ts';
import type { Group } from '../places/groups.ts';
import type { Location } from '../places/locations.ts';
import { published } from '../published.ts';
import { Games, GameTypeEventActions, GameTypeEvents, GameTypeProperties, GameTypes, Groups } from '../registry.ts';
import { type Icon, Icons } from './icons.ts';

const picture = ['url', 'size'] as const;
export const officeView = { without: ['customer'] } as const;

/** Icons by their ids alone: a changed score beside them gives the same answer, so that no reader is told. */
const named = <T extends Document>(from: Query, iconsOf: (document: T) => string[]): DerivedQuery => ({
  collection: Icons,
  key: 'named',
  from,
  make: documents => Array.from(new Set((documents as T[]).flatMap(iconsOf)), _id => ({ _id })),
});

const idsAt = (document: Document, paths: readonly string[]): string[] =>
  paths.map(path => valueAt(document, path)).filter(id => typeof id === 'string');

/** The fields that decide which icons a placed game shows. */
const naming = ['gameIconId', 'genericProperties', 'properties', 'events', 'actions'] as const;

const iconsOfGame = ({ gameIconId, genericProperties, events: triggers, properties, actions }: Location) => [
  ...(gameIconId ? [gameIconId] : []),
  ...shownIcons(genericProperties, { properties, triggers, actions }),
];

const namedByGroup = (filter: Filter<Group>): DerivedQuery =>
  named<Group>(
    Groups.query(filter, { fields: ['groupIconId', ...naming.map(field => `game.${field}` as const)] }),
    ({ groupIconId, game }) => [...(groupIconId ? [groupIconId] : []), ...iconsOfGame(game)],
  );

/** The icons of documents that name one each, at this path. */
const namedAt = <const Path extends string>(path: Path, from: (fields: Path[]) => Query): DerivedQuery =>
  named(from([path]), document => idsAt(document, [path]));

/**
 * The icons that a game type, Location or group names: some came with it from another customer and were never offered.
 */
function namedBy(_id: string, within: VisibleRecords): DerivedQuery[] {
  const ofType = { gameTypeId: _id, ...within };
  return [
    namedByGroup({ _id, ...within }),
    named<Location>(Games.query({ _id, ...within }, { fields: naming }), iconsOfGame),
    namedAt('genericProperties.propertyIconId', fields => GameTypeProperties.query(ofType, { fields })),
    namedAt('genericProperties.eventIconId', fields => GameTypeEvents.query(ofType, { fields })),
    namedAt('genericProperties.changeTeamIconId', fields => GameTypeEventActions.query(ofType, { fields })),
  ];
}

const ofSettings = ['genericProperties.gameTypeIconId', 'genericProperties.gameTypePlayerIconId'] as const;
const ofGame = ['gameIconId', ...ofSettings] as const;

/** The icons of a customer, and those that came with games of others. Older icons are known only by what names them. */
async function iconsOfCustomer(customer: string, within: VisibleRecords, { watch }: Reader): Promise<Filter<Icon>> {
  const types = await watch(GameTypes.query(within, { fields: ofSettings }));
  const locations = await watch(Games.query(within, { fields: ['gameTypeId', ...ofGame] }));
  const groups = await watch(Groups.query({ ...within, groupIconId: { not: null } }, { fields: ['groupIconId'] }));
  const shown = [...types, ...locations, ...groups].flatMap(document => idsAt(document, ['groupIconId', ...ofGame]));
  const played = [...types.map(({ _id }) => _id), ...(locations as Location[]).map(({ gameTypeId }) => gameTypeId)];
  return {
    or: [
      { customer },
      { _id: { in: [...new Set(shown)] } },
      ...Array.from(new Set(played), gameTypeId => ({ gameTypeIds: { has: gameTypeId } })),
    ],
  };
}

/** Beside all that are a customer's, a page may ask for those that the game which it shows names. */
publication(published.Icons, { shownId: orNothing(id) }, async (reader, { shownId }) => {
  const { user, watch } = reader;
  if (hasRole(user, 'root')) return [Icons.query({}, { fields: officeView })];
  const within = visibleRecords(user);
  if (!user?.group || !within) return [];
  const isOffice = hasRole(user, 'admin');
  const fields = isOffice ? officeView : picture;
  const only = async (sources: readonly DerivedQuery[]) => {
    const ids = (await Promise.all(sources.map(watch))).flat().map(({ _id }) => _id);
    return [Icons.query({ _id: { in: [...new Set(ids)] } }, { fields })];
  };
  if (shownId && isOffice) return only(namedBy(shownId, within));
  if (shownId && hasRoleFor(user, 'gameleader', shownId)) return only([namedByGroup({ _id: shownId, ...within })]);
  if (isOffice || hasRole(user, 'gameleader')) {
    return [Icons.query(await iconsOfCustomer(user.group, within, reader), { fields })];
  }
  // Phones on a thin connection need the icons of their games alone.
  const led = (user.roles ?? []).flatMap(({ role, scope }) => (role === 'gameleader' && scope) || []);
  const groupIds = [...(user.groupId ? [user.groupId] : []), ...led];
  return groupIds.length ? only([namedByGroup({ _id: { in: groupIds } })]) : [];
});
