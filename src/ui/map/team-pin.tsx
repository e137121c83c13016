import './team-pin.css';
import { observer } from 'mobx-react-lite';
import { stringToHex } from '#core/colours.ts';
import type { Position } from '#core/geometry.ts';
import { MapMarker } from './map-marker.tsx';

// The pin's tip, 12 to the right and 22 down in the drawing, stands at the team's place.
const scale = 1.75;
const body = 'M12 22S5 14.5 5 9a7 7 0 0 1 14 0c0 5.5-7 13-7 13Z';
const dot = 'M12 11.5a2.5 2.5 0 1 0 0-5 2.5 2.5 0 0 0 0 5Z';
const star = 'M12 4.4l1.4 2.9 3.2.4-2.3 2.2.6 3.1-2.9-1.5-2.9 1.5.6-3.1-2.3-2.2 3.2-.4Z';

interface TeamPinProps {
  teamName: string;
  at: Position;
  /** The pin has a star. */
  isChosen?: boolean;
  onPress?(): void;
}

/** The pin of a team, in the team's own colour. */
export const TeamPin = observer(({ teamName, at, isChosen = false, onPress }: TeamPinProps) => (
  <MapMarker
    at={at}
    label={teamName}
    offset={[-12 * scale, -22 * scale]}
    className={isChosen ? 'teamPin chosen' : 'teamPin'}
    onPress={onPress}
  >
    <svg width="300" height="300" viewBox="-150 -150 300 300" aria-hidden="true">
      <path
        d={body + (isChosen ? star : dot)}
        fillRule="evenodd"
        transform={`scale(${scale})`}
        fill={stringToHex(teamName)}
      />
      {/* This part of the drawing takes taps on the hole in the pin's middle, too. */}
      <path d={body} fill="none" transform={`scale(${scale})`} />
      <text x="20" y="-10">
        {teamName}
      </text>
    </svg>
  </MapMarker>
));
