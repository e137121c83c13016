import type { Position } from '#core/geometry.ts';
import type { Team } from '#model/play/teams.ts';
import type { Track } from '#model/play/tracks.ts';
import { isSame } from '#platform/shared/changes.ts';

/** Another team with its last position. */
export type TrackedTeam = Pick<Team, '_id' | 'teamName' | 'invisible'> & { lastTrack: Pick<Track, 'coords'> };

export interface TeamPin {
  teamName: string;
  at: Position;
}
export type TeamPins = Readonly<Record<string, TeamPin>>;

/**
 * The pins on the map after news of the teams. A team of which nothing is heard stays where it was, and one that stands
 * still keeps its very pin: in a large game there is news many times a second.
 */
export function nextPins(pins: TeamPins, teams: readonly TrackedTeam[]): TeamPins {
  if (!teams.length) return {};
  const next: Record<string, TeamPin> = { ...pins };
  for (const { _id, teamName, invisible, lastTrack } of teams) {
    const { latitude: lat, longitude: lng } = lastTrack.coords ?? {};
    const pin = lat !== undefined && lng !== undefined && { teamName, at: { lat, lng } };
    if (invisible) delete next[_id];
    else if (pin && !isSame(pin, pins[_id])) next[_id] = pin;
  }
  return next;
}
