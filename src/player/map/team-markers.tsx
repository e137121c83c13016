import './markers.css';
import { useState } from 'react';
import { stringToHex } from '#core/colours.ts';
import { isSame } from '#platform/shared/changes.ts';
import { MapMarker } from '#ui/map/map-marker.tsx';
import { nextPins, type TeamPins, type TrackedTeam } from './team-pins.ts';

// Its tip, 12 to the right and 22 down, stands at the team's place.
const scale = 1.75;
const pin = 'M12 22S5 14.5 5 9a7 7 0 0 1 14 0c0 5.5-7 13-7 13Zm0-10.5a2.5 2.5 0 1 0 0-5 2.5 2.5 0 0 0 0 5Z';

/** Where the other teams are. */
export function TeamMarkers({ teams }: { teams: readonly TrackedTeam[] }) {
  const [pins, setPins] = useState<TeamPins>({});
  const next = nextPins(pins, teams);
  if (!isSame(next, pins)) setPins(next);
  return Object.entries(next).map(([teamId, { teamName, at }]) => (
    <MapMarker key={teamId} at={at} label={teamName} offset={[-12 * scale, -22 * scale]} className="teamPin">
      <svg width="300" height="300" viewBox="-150 -150 300 300" aria-hidden="true">
        <path d={pin} transform={`scale(${scale})`} fill={stringToHex(teamName)} />
        <text x="20" y="-10">
          {teamName}
        </text>
      </svg>
    </MapMarker>
  ));
}
