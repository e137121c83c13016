import { useMemo } from 'react';
import { circlePolygon } from '#core/geometry.ts';
import { fillLayer, polygonFeature } from '#core/map-shapes.ts';
import { MapLayer } from '#ui/map/map-layer.tsx';
import { isOff, keyOf, type MapTriggerRecord } from './map-triggers.ts';
import { radiusOf } from './trigger-areas.ts';

interface TriggerCirclesProps {
  triggers: readonly MapTriggerRecord[];
  colour: string;
  opacity: number;
}

/** The areas of the visible triggers, on the ground of the map. */
export function TriggerCircles({ triggers, colour, opacity }: TriggerCirclesProps) {
  const shapes = useMemo(() => {
    const visible = triggers.filter(trigger => trigger.eventIconId && !isOff(trigger.visible));
    const features = visible.map(trigger => ({
      ...polygonFeature(circlePolygon(trigger.latlng, radiusOf(trigger)).LngLat, keyOf(trigger)),
      properties: {},
    }));
    return { type: 'FeatureCollection' as const, features };
  }, [triggers]);
  return (
    <MapLayer source="polygons" shapes={shapes} layer={fillLayer('polygons-visible', 'polygons', opacity, colour)} />
  );
}
