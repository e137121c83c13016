import { useState } from 'react';
import { isSame } from '#platform/shared/changes.ts';
import { TeamPin } from '#ui/map/team-pin.tsx';
import { nextPins, type TeamPins, type TrackedTeam } from './team-pins.ts';

/** Where the other teams are. */
export function TeamMarkers({ teams }: { teams: readonly TrackedTeam[] }) {
  const [pins, setPins] = useState<TeamPins>({});
  const next = nextPins(pins, teams);
  if (!isSame(next, pins)) setPins(next);
  return Object.entries(next).map(([teamId, pin]) => <TeamPin key={teamId} {...pin} />);
}
