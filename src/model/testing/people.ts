/**
 * Two customers, "acme" and "bolt", with the same small game each: a game type with a trigger, a question and a score,
 * placed at a Location, played by a group with two teams. Ids end with the customer's letter: "groupA", "teamA2", "groupB".
 */
export const people = {
  nobody: null,
  root: 'root',
  /** Owns all that acme has. */
  admin: 'adminA',
  /** Another admin of acme. */
  colleague: 'colleagueA',
  leader: 'leaderA',
  /** Game leader of acme's group alone. */
  host: 'hostA',
  /** The login of acme's group. */
  player: 'playerA',
  /** The login of another group of acme. */
  neighbour: 'neighbourA',
  api: 'apiA',
  strangeAdmin: 'adminB',
  strangeLeader: 'leaderB',
  strangePlayer: 'playerB',
} as const;
export type Who = keyof typeof people;
