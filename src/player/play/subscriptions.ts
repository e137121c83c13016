import { published } from '#model/published.ts';
import type { Wanted } from '#platform/shared/publications.ts';

interface PlayingPhone {
  groupId: string | null;
  teamId: string | null;
  /** The phone's id, given where one phone of each team leads the others. */
  deviceId?: string | null;
}

/**
 * The subscriptions of a phone for as long as it plays; the benchmarks' phones hold the same. They name no partition:
 * the server knows that of a player, and a page that has just loaded doesn't yet.
 */
export const playSubscriptions = ({ groupId, teamId, deviceId }: PlayingPhone): Wanted[] => [
  published.Groups(),
  published.Teams({ teamOrGroup: teamId }),
  published.TeamsList({ which: true }),
  published['unread-message-count']({ teamOrGroup: teamId }),
  published.Icons(),
  published.Tracks({ groupId, ownTeam: teamId }),
  published.Themes(),
  published.Messages({ groupId, teamId }),
  ...(teamId && deviceId !== undefined ? [published.Devices({ teams: teamId, deviceId })] : []),
];
