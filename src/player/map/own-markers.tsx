import './markers.css';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { MapMarker } from '#ui/map/map-marker.tsx';
import type { PlayerIcon } from './map-settings.ts';
import type { MapState } from './map-state.ts';
import type { Tracker } from './tracker.ts';

const positionPicture = '/images/position.png';

interface PositionMarkerProps {
  state: MapState;
  teamName: string;
  playerIcon?: PlayerIcon;
  /** Testers may put the team where they want it. */
  testMode: boolean;
  tracker: Tracker;
}

/** Where the team is. */
export const PositionMarker = observer(({ state, teamName, playerIcon, testMode, tracker }: PositionMarkerProps) => {
  const [failed, setFailed] = useState<string>();
  const { currentLocation } = state;
  if (!currentLocation) return null;
  const icon = playerIcon && playerIcon.url !== failed ? playerIcon : undefined;
  const size = playerIcon ? playerIcon.size : 22;
  return (
    <MapMarker
      at={currentLocation}
      label={teamName}
      className={`positionMarker ${testMode ? 'isMovable' : ''}`}
      onDragStart={state.startTestDragging}
      onDrop={testMode ? ({ lat, lng }) => tracker.handle({ latitude: lat, longitude: lng, accuracy: 1 }) : undefined}
    >
      <img
        src={icon?.url ?? positionPicture}
        alt=""
        style={{ width: size, height: size }}
        onError={() => setFailed(icon?.url)}
      />
    </MapMarker>
  );
});

/** Where the phone points, around the team's place. */
export const HeadingMarker = observer(({ state }: { state: MapState }) => {
  const { currentLocation, bearing, testDragging } = state;
  if (!currentLocation || bearing === undefined || testDragging) return null;
  return (
    <MapMarker
      at={currentLocation}
      rotation={bearing}
      rotationAlignment="map"
      pitchAlignment="map"
      className="headingMarker"
    >
      <img src="/images/bearing.png" alt="" width="90" height="90" />
    </MapMarker>
  );
});
