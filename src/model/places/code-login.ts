import { id, text } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';
import type { Texts } from '../content/texts.ts';

/** The token signs in by the login method "token", within a quarter of an hour. */
interface LoginToken {
  token: string;
}

/** What a group's, host's or team's code opens; `team` when it belongs to one. */
export const createEasyAccessToken = serverOperation(
  'createEasyAccessToken',
  [text(1, 100)],
  answers<{ accessCode: string; team?: string; stamped: LoginToken }>(),
);

/** By what players come back to the game of their team. */
export type WayBack = 'access code' | 'lobby code' | 'none';

/** How the players of this team come back, unless their game is over: a phone asks whose login has ended. */
export const wayBack = serverOperation('wayBack', [id], answers<WayBack>());

/** Joins the game that visitors opened under this code. */
export const createGroupToken = serverOperation('createGroupToken', [text(1, 100)], answers<LoginToken>());

/** Opens a game at a Location that offers this to everybody. */
export const createLobbyGroup = serverOperation('createLobbyGroup', [id], answers<LoginToken>());

/** The Locations at which visitors may open a game. */
export const getLobbyLocationData = serverOperation(
  'getLobbyLocationData',
  [],
  answers<{ _id: string; gameName: Texts; icon: { url?: string } }[]>(),
);
