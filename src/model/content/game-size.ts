import { oneGame } from '#allowances.ts';
import { told } from '#core/i18n/refusals.ts';
import { lockOnServer, serverWork } from '#platform/shared/server-work.ts';
import { refuseUnless } from '../access.ts';
import type { Elements } from './in-use.ts';

/** Holds the size of a game type: of two calls that add to it side by side, none would see what the other adds. */
export const lockSize = async (gameTypeId: string): Promise<void> => {
  await lockOnServer(`size of ${gameTypeId}`);
};

/** Refuses so many triggers or actions for one game type, however they come into it. */
export const refuseTooLarge = ({ triggers = 0, actions = 0 }: Partial<typeof oneGame>): void =>
  refuseUnless(
    triggers <= oneGame.triggers && actions <= oneGame.actions,
    302,
    told('admin_gametype_too_large', oneGame),
  );

export const refuseLetters = (count: number): void =>
  refuseUnless(count <= oneGame.letters, 302, told('admin_gametype_too_long'));

/**
 * Refuses to make a part of a game type longer, or add one, when all parts would be too long together. A part can
 * always be made shorter. Holds the size of the game type, so that whoever holds a chain of actions has called this
 * before.
 */
export async function refuseLonger(gameTypeId: string, after: unknown, before?: unknown): Promise<void> {
  const growth = JSON.stringify(after).length - (before === undefined ? 0 : JSON.stringify(before).length);
  if (growth > 0) await makeRoom(gameTypeId, growth);
}

export const makeRoom = serverWork<[gameTypeId: string, letters: number]>('makeRoom');

/** Refuses copies of elements whose texts are too long, together with what is there already. */
export const refuseTooLong = (...elements: Elements[]): void => refuseLetters(JSON.stringify(elements).length);
