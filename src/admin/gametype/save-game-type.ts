import type { FileChoice, Files } from '#admin/ui/drafts.ts';
import { once } from '#admin/ui/store-icon-once.ts';
import { withBefore } from '#admin/ui/with-before.ts';
import { addGameType, updateGameType } from '#model/content/game-type-operations.ts';
import type { GameType } from '#model/content/game-types.ts';
import { uploadIconIfNecessary } from '#ui/icons.ts';
import { isRoot } from '#ui/rights.ts';
import { type GameTypeValues, recordOf } from './game-type-values.ts';

/** Gives the id of the chosen icon, which is sent first when it is new. */
export async function iconId(gameTypeId: string | undefined, choice: FileChoice, stored: string | null | undefined) {
  if (!choice) return stored ?? undefined;
  if (choice === 'REMOVE') return undefined;
  return once(choice, () => uploadIconIfNecessary(gameTypeId, choice));
}

/** Stores what the form holds, the chosen icons first, and gives the game type's id. */
export async function saveGameType(
  gameType: GameType | undefined,
  values: GameTypeValues,
  before: GameTypeValues,
  { icon, playerIcon }: Files,
): Promise<string> {
  const stored = gameType?.genericProperties;
  // One after the other: phones give many pictures one name, and the second has to find the first.
  const gameTypeIconId = await iconId(gameType?._id, icon, stored?.gameTypeIconId);
  const gameTypePlayerIconId = await iconId(gameType?._id, playerIcon, stored?.gameTypePlayerIconId);
  // Only the staff have the switch for sharing, and without it nothing is said about that.
  const said = (all: GameTypeValues) => (isRoot() ? all : { ...all, gameTypePublic: false });
  const record = recordOf(said(values), { gameTypeIconId, gameTypePlayerIconId }, gameType);
  if (!gameType) return addGameType(record);
  const storedIcons = {
    gameTypeIconId: stored?.gameTypeIconId ?? undefined,
    gameTypePlayerIconId: stored?.gameTypePlayerIconId ?? undefined,
  };
  return updateGameType(gameType._id, withBefore(record, recordOf(said(before), storedIcons, gameType)));
}
