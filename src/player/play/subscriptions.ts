import type { Wanted } from '#platform/client/subscriptions.ts';

interface PlayingPhone {
  groupId: string | null;
  teamId: string | null;
  /** Named where one phone of each team leads the others. */
  deviceId?: string | null;
}

/**
 * What a phone holds for as long as it plays; the benchmarks' phones hold the same. Without partitions: the server knows
 * that of a player, and a page that has just loaded doesn't yet.
 */
export const playSubscriptions = ({ groupId, teamId, deviceId }: PlayingPhone): Wanted[] => [
  ['Groups'],
  ['Teams', teamId],
  ['TeamsList', true],
  ['unread-message-count', teamId],
  ['Icons'],
  ['Tracks', groupId, null, teamId],
  ['Themes'],
  ['Messages', groupId, teamId],
  ...(teamId && deviceId !== undefined ? [['Devices', teamId, deviceId] as const] : []),
];
