import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import type { Position } from '#core/geometry.ts';
import { globals } from '#core/globals.ts';
import { useMap } from '#ui/map/map-view.tsx';
import { useNorthUp } from '#ui/map/use-north-up.ts';
import type { TrackMapState } from './track-map-state.ts';

interface MapCameraProps {
  state: TrackMapState;
  /** The position of the chosen team. */
  teamAt: Position | undefined;
}

/** Keeps the map on the centre, the team or the position that it follows. */
export const MapCamera = observer(({ state, teamAt }: MapCameraProps) => {
  const { map } = useMap();
  const { follows, centerLatLng, ownPosition } = state;
  useNorthUp();
  useEffect(() => {
    const dragged = map.on('dragstart', state.dragMap);
    return () => dragged.unsubscribe();
  }, [map, state]);
  useEffect(() => {
    if (follows === 'centre') map.easeTo({ center: centerLatLng, zoom: globals.DEFAULT_ZOOM_PLAY });
  }, [map, follows, centerLatLng]);
  const { lat, lng } = (follows === 'team' ? teamAt : follows === 'own position' ? ownPosition : undefined) ?? {};
  useEffect(() => {
    if (lat !== undefined && lng !== undefined) map.easeTo({ center: { lat, lng } });
  }, [map, lat, lng]);
  return null;
});
