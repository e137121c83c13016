/*
 * Fills a test server's database with two customers that mirror each other, so that a test can act
 * as one and name the other's documents by the last letter of an id. The root account comes first,
 * then one pass of `makeCustomer` for each letter. A pass stores the accounts, builds the content
 * as plain objects out of one another, and inserts these at the end. Ids and codes that refer to
 * each other are put together from the same letter in several places, so they have to change
 * together.
 */
import type { Server } from '#platform/server/server.ts';
import { Users } from '#platform/shared/users.ts';
import '../hooks.server.ts';
import type { Action } from '../content/actions.ts';
import type { GameType } from '../content/game-types.ts';
import type { Property } from '../content/properties.ts';
import type { Trigger } from '../content/triggers.ts';
import type { Group } from '../places/groups.ts';
import type { Location } from '../places/locations.ts';
import type { Team } from '../play/teams.ts';
import {
  AccessCodes,
  Games,
  GameTypeEventActions,
  GameTypeEvents,
  GameTypeProperties,
  GameTypes,
  Groups,
  Teams,
  Themes,
} from '../registry.ts';

/**
 * Milliseconds, at noon UTC on the first of May, as months count from 0. `today` is the midnight
 * before it, in seconds. Both are fixed, so the stored dates don't depend on the day of a test
 * run.
 */
const now = Date.UTC(2097, 4, 1, 12);
const today = Date.UTC(2097, 4, 1) / 1000;

export async function makeWorld(server: Server): Promise<void> {
  await server.transaction(async () => {
    await Users.insert({ _id: 'root', username: 'root', group: 'TrovelRoot', roles: [{ role: 'root' }] });
    for (const [letter, partition] of [
      ['A', 'acme'],
      ['B', 'bolt'],
    ] as const) {
      await makeCustomer(letter, partition);
    }
  });
}

/** Makes a customer with a small game. All ids in it end with the letter. */
export async function makeCustomer(letter: string, group: string): Promise<void> {
  // The optional fields are spread in only when they are given: an account without a scope has no
  // such key at all, rather than one that holds undefined.
  const account = (name: string, role: string, more: { scope?: string; groupId?: string } = {}) =>
    Users.insert({
      _id: `${name}${letter}`,
      username: `${name}${letter}`,
      emails: [{ address: `${name}@${group}.example`, verified: true }],
      group,
      roles: [{ role, ...(more.scope && { scope: more.scope }) }],
      ...(more.groupId && { groupId: more.groupId }),
    });
  // The first entry is the customer's own group, the second the one that the root account is in.
  // Teams don't get these fields: they point to their group by `groupId` alone.
  const owned = { _groupId: [group, 'TrovelRoot'], user: `admin${letter}` };
  const dated = { created: now, lastUpdated: now };
  const gameTypeId = `type${letter}`;
  const element = { ...owned, ...dated, gameTypeId, version: 1 };

  await account('admin', 'admin');
  await account('colleague', 'admin');
  await account('leader', 'gameleader');
  await account('api', 'api');
  // The same role as the leader's, but narrowed by a scope to one group. The neighbour below
  // belongs to the customer's second group, "otherA" for the letter A.
  await account('host', 'gameleader', { scope: `group${letter}`, groupId: `group${letter}` });
  await account('player', 'group', { groupId: `group${letter}` });
  await account('neighbour', 'group', { groupId: `other${letter}` });

  const gameType: GameType = {
    ...owned,
    ...dated,
    _id: gameTypeId,
    gameTypeName: { en: `Tour ${letter}` },
    genericProperties: { gameTypeLanguages: ['en'] },
    version: 1,
  };
  const trigger: Trigger = {
    ...element,
    _id: `trigger${letter}`,
    eventType: 'latlng',
    eventName: { en: 'Bridge' },
    genericProperties: { eventActive: true, eventVisible: true },
    seq: 0,
  };
  const property: Property = {
    ...element,
    _id: `score${letter}`,
    propertyName: { en: 'Score' },
    propertyType: 'number',
    propertyAppliesTo: 'player',
    propertyDisplayUser: true,
    genericProperties: { propertyDefault: 0 },
    seq: 0,
  };
  const action: Action = {
    ...element,
    _id: `question${letter}`,
    gameTypeEventId: trigger._id,
    actionType: 'askopenquestion',
    genericProperties: { question: { en: 'What flows here?' }, answer: { en: 'water' } },
    seq: 0,
    nextActions: { default: null },
  };
  // A Location carries whole copies of the type's property, trigger and action. Its trigger alone
  // has a position; the one that is stored with the type has none.
  const location: Location = {
    ...owned,
    ...dated,
    _id: `location${letter}`,
    gameTypeId,
    gameName: { en: `Town ${letter}` },
    gameLanguages: ['en'],
    gameTypeVersion: 1,
    genericProperties: gameType.genericProperties,
    properties: [property],
    events: [{ ...trigger, latlng: { lat: 52, lng: 5 } }],
    actions: [action],
  };
  // In a game that is played the score has a value, which the Location's lacks. Groups hold this
  // object whole, and teams start with its properties and events.
  const game: Location = { ...location, properties: [{ ...property, value: 0 }] };
  const played = (_id: string): Group => ({
    ...owned,
    ...dated,
    _id,
    groupName: _id,
    groupGameDate: today,
    groupLanguages: ['en'],
    groupTeamCount: 5,
    game,
    groupAccessCode: `CODE${_id}`,
    groupGameCode: `CODE${_id}`,
    groupHostCode: `HOST${_id}`,
    logToken: `log${_id}`,
    publicToken: `public${_id}`,
    activated: true,
  });
  const team = (_id: string, groupId: string): Team => ({
    ...dated,
    _id,
    groupId,
    teamName: _id,
    teamPIN: '1234',
    teamAccessCode: `CODE${_id}`,
    teamLanguage: 'en',
    teamPlayerCount: 3,
    fields: { email: 'a@team.example', hasEmail: true },
    properties: game.properties,
    events: game.events,
    eventSteps: [],
    reviewSteps: [],
    stickySteps: [],
  });

  await Themes.insert({
    ...owned,
    _id: `theme${letter}`,
    name: `Look ${letter}`,
    uiVersion: 'new',
    createdAt: now,
    lastUpdated: now,
  });
  await GameTypes.insert(gameType);
  await GameTypeEvents.insert(trigger);
  await GameTypeProperties.insert(property);
  await GameTypeEventActions.insert(action);
  await Games.insert(location);
  // These codes have to equal `groupAccessCode` and `groupHostCode` in `played`: "groupA" is
  // entered by "CODEgroupA", and by "HOSTgroupA" as its host.
  for (const groupId of [`group${letter}`, `other${letter}`]) {
    await Groups.insert(played(groupId));
    await AccessCodes.insert({ accessCode: `CODE${groupId}`, groupId, groupName: groupId });
    await AccessCodes.insert({ accessCode: `HOST${groupId}`, groupId, groupName: groupId, isHost: true });
  }
  await Teams.insert(team(`team${letter}`, `group${letter}`));
  await Teams.insert(team(`team${letter}2`, `group${letter}`));
  await Teams.insert(team(`strange${letter}`, `other${letter}`));
}
