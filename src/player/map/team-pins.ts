import type { Position } from '#core/geometry.ts';
import type { Team } from '#model/play/teams.ts';
import type { Track } from '#model/play/tracks.ts';

/** Another team, where it was last. */
export type TrackedTeam = Pick<Team, '_id' | 'teamName' | 'invisible'> & { lastTrack: Pick<Track, 'coords'> };

export interface TeamPin {
  teamName: string;
  at: Position;
}
export type TeamPins = Readonly<Record<string, TeamPin>>;

/** The pins on the map after news of the teams. A team of which nothing is heard stays where it was. */
export function nextPins(pins: TeamPins, teams: readonly TrackedTeam[]): TeamPins {
  if (!teams.length) return {};
  const next: Record<string, TeamPin> = { ...pins };
  for (const { _id, teamName, invisible, lastTrack } of teams) {
    const { latitude: lat, longitude: lng } = lastTrack.coords ?? {};
    if (invisible) delete next[_id];
    else if (lat !== undefined && lng !== undefined) next[_id] = { teamName, at: { lat, lng } };
  }
  return next;
}
