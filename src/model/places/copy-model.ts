import { startingValue } from '../content/casting.ts';
import { unbound } from '../content/copying.ts';
import type { GameType } from '../content/game-types.ts';
import type { Elements } from '../content/in-use.ts';
import type { PropertyCopy } from '../content/properties.ts';
import type { Texts } from '../content/texts.ts';
import type { Group } from './groups.ts';
import type { Location } from './locations.ts';

/** What a Location takes from its game type. An element keeps its id at every level below. */
export const gameOfType = (gameType: GameType, { properties, triggers, actions }: Elements) =>
  ({
    gameTypeId: gameType._id,
    gameTypeVersion: gameType.version,
    gameTypeContentUpdated: gameType.contentUpdated,
    gameLanguages: gameType.genericProperties.gameTypeLanguages ?? [],
    gameLinks: gameType.gameTypeLinks,
    genericProperties: gameType.genericProperties,
    properties: properties.map(unbound),
    events: triggers.map(unbound),
    actions: actions.map(unbound),
  }) satisfies Partial<Location>;

const withStartingValue = (property: PropertyCopy): PropertyCopy => ({ ...property, value: startingValue(property) });

/** The texts of a copy: its own count as a whole, and only when one of them says something else. */
const chosen = (own: Texts | undefined, inherited: Texts | undefined) =>
  own && Object.keys(own).some(language => own[language] !== inherited?.[language]) ? own : inherited;

/** What a group takes from its Location: all of it, with the values that the game starts with. */
export const gameOfGroup = (location: Location, texts: Pick<Partial<Location>, 'gameName' | 'gameDescription'> = {}) =>
  ({
    ...unbound(location),
    gameName: chosen(texts.gameName, location.gameName) ?? location.gameName,
    gameDescription: chosen(texts.gameDescription, location.gameDescription),
    properties: location.properties.map(withStartingValue),
  }) satisfies Location;

export const hasRandomLocations = ({ events }: Pick<Location, 'events'>): boolean =>
  events.some(({ genericProperties }) => genericProperties.eventPlacement === 'random_login');

/** What a team takes from its group: the triggers as they are now, and the properties that it has for itself. */
export const gameOfTeam = ({ game, edition = 0 }: Pick<Group, 'game' | 'edition'>) => ({
  edition,
  events: game.events,
  properties: game.properties.filter(({ propertyAppliesTo }) => propertyAppliesTo === 'player').map(withStartingValue),
});
