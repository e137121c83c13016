import { observer } from 'mobx-react-lite';
import { useMemo } from 'react';
import { circlePolygon, type Position } from '#core/geometry.ts';
import { fillLayer, polygonFeature } from '#core/map-shapes.ts';
import { MapLayer } from './map-layer.tsx';

export interface Circle {
  id: string;
  latlng: Position;
  /** The radius in metres, as authors enter it. */
  radius: number;
}

interface MapCirclesProps {
  circles: readonly Circle[];
  colour: string;
  opacity: number;
}

/** The areas of triggers, on the ground of the map. */
export const MapCircles = observer(({ circles, colour, opacity }: MapCirclesProps) => {
  const shapes = useMemo(() => {
    const features = circles.map(({ id, latlng, radius }) => ({
      ...polygonFeature(circlePolygon(latlng, radius).LngLat, id),
      properties: {},
    }));
    return { type: 'FeatureCollection' as const, features };
  }, [circles]);
  return (
    <MapLayer source="polygons" shapes={shapes} layer={fillLayer('polygons-visible', 'polygons', opacity, colour)} />
  );
});
