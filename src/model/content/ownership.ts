import type { Call } from '#platform/shared/operation.ts';
import { hasRole } from '#platform/shared/users.ts';
import { type GameType, GameTypes } from './game-types.ts';

/** The game type, when the caller may change it and what it consists of: its owner may, and the staff. */
export async function ownGameType(call: Call, gameTypeId: string): Promise<GameType | undefined> {
  const gameType = await GameTypes.findOne(gameTypeId);
  const isAllowed = gameType && (gameType.user === call.userId || hasRole(await call.user(), 'root'));
  return isAllowed ? gameType : undefined;
}

/**
 * The partitions of a new element: those of its game type, whoever adds it. Customers with whom a game is shared would
 * otherwise get chains with holes.
 */
export const partitionsLike = ({ _groupId }: Pick<GameType, '_groupId'>) => (_groupId ? { _groupId } : {});
