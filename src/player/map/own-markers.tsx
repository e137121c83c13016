import './markers.css';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import type { Position } from '#core/geometry.ts';
import { MapMarker } from '#ui/map/map-marker.tsx';
import { usePlay } from '../play/play.ts';
import type { MapSettings } from './map-settings.ts';
import type { MapState } from './map-state.ts';
import type { Tracker } from './tracker.ts';

const positionPicture = '/images/position.png';

interface PositionMarkerProps {
  state: MapState;
  settings: MapSettings;
  teamName: string;
  tracker: Tracker;
}

/** The marker of the own team. */
export const PositionMarker = observer(({ state, settings, teamName, tracker }: PositionMarkerProps) => {
  const { userDevice } = usePlay();
  const { playerIcon, testMode, center } = settings;
  const [failed, setFailed] = useState<string>();
  // Testers can begin without a position of their own: they put the marker where they want it.
  const place = state.currentLocation ?? (testMode ? center : undefined);
  if (!place) return null;
  const icon = playerIcon && playerIcon.url !== failed ? playerIcon : undefined;
  const size = playerIcon ? playerIcon.size : 22;
  const drop = (at: Position) =>
    userDevice.main ? tracker.handle({ latitude: at.lat, longitude: at.lng, accuracy: 1 }) : state.locate(at);
  return (
    <MapMarker
      at={place}
      label={teamName}
      className={`positionMarker ${testMode ? 'isMovable' : ''}`}
      onDragStart={state.startTestDragging}
      onDrop={testMode ? drop : undefined}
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

/** The direction of the phone, around the team's marker. */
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
