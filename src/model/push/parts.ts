import type { GameType } from '../content/game-types.ts';
import type { Elements } from '../content/in-use.ts';
import type { PartitionedDocument } from '../partitions.ts';
import type { Location } from '../places/locations.ts';
import type { PushedKind } from './worker-jobs.ts';

/** A game type as it is now. */
export interface PushedGame extends Elements {
  gameType: GameType;
}

/** An element of a game type or a copy of one; or the general settings of either, seen as one. */
export interface Part extends PartitionedDocument {
  version: number;
  contentUpdated?: number;
  genericProperties: object;
}

export const withoutGaps = <T extends object>(record: T): T =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as T;

/** An original without the partitions that hold it: a copy belongs where its game does. */
export const unheld = <P extends Part>(original: P): P => withoutGaps({ ...original, _groupId: undefined });

/** The general settings of a game type, by the names under which they are pushed. */
export const settingsOfType = ({ _id, version, contentUpdated, genericProperties, gameTypeLinks }: GameType) =>
  withoutGaps({
    _id,
    version,
    contentUpdated,
    genericProperties,
    gameTypeLinks,
    gameTypeLanguages: genericProperties.gameTypeLanguages ?? [],
  });

export const settingsOfGame = (game: Location) =>
  withoutGaps({
    _id: game.gameTypeId,
    version: game.gameTypeVersion,
    contentUpdated: game.gameTypeContentUpdated,
    genericProperties: game.genericProperties,
    gameTypeLinks: game.gameLinks,
    gameTypeLanguages: game.gameLanguages,
  });

/** The copies and the originals of each kind. */
export function sides(game: Location, { gameType, properties, triggers, actions }: PushedGame) {
  return {
    general: [[settingsOfGame(game)], [settingsOfType(gameType)]],
    properties: [game.properties, properties],
    events: [game.events, triggers],
    actions: [game.actions, actions],
  } satisfies Record<PushedKind, [Part[], readonly Part[]]>;
}
