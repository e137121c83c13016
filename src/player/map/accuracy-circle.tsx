import { observer } from 'mobx-react-lite';
import { circlePolygon } from '#core/geometry.ts';
import { fillLayer, polygonFeature } from '#core/map-shapes.ts';
import { MapLayer } from '#ui/map/map-layer.tsx';
import type { MapState } from './map-state.ts';

const name = 'accuracy';
const layer = fillLayer(name, name, 0.18, '#1e88e5');

/** The circle in which this phone stands, as it doesn't know its place exactly. */
export const AccuracyCircle = observer(({ state: { currentLocation, accuracy } }: { state: MapState }) => {
  if (!currentLocation || !accuracy) return null;
  const ring = circlePolygon(currentLocation, accuracy).LngLat;
  return <MapLayer source={name} shapes={{ ...polygonFeature(ring, name), properties: {} }} layer={layer} />;
});
