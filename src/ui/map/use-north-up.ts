import { useEffect } from 'react';
import { useMap } from './map-view.tsx';

/** Keeps the map around this component flat, with north at its top. */
export function useNorthUp(): void {
  const { map } = useMap();
  useEffect(() => {
    map.dragRotate.disable();
    map.touchZoomRotate.disableRotation();
    map.touchPitch.disable();
    map.keyboard.disableRotation();
  }, [map]);
}
