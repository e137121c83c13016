import type { GeoJSONSource, MapLibreMap } from 'maplibre-gl';
import { observer } from 'mobx-react-lite';
import { useEffect, useEffectEvent } from 'react';
import { useMap } from './map-view.tsx';

type Layer = Extract<Parameters<MapLibreMap['addLayer']>[0], { source?: string }>;
type Shapes = Exclude<Parameters<GeoJSONSource['setData']>[0], string>;

interface MapLayerProps {
  /** The name of the shapes' source. */
  source: string;
  shapes: Shapes;
  /** The look of the shapes, which lie above all others. */
  layer: Layer;
}

/** Shapes on the ground of a map. */
export const MapLayer = observer(({ source, shapes, layer }: MapLayerProps) => {
  const { map } = useMap();

  // biome-ignore lint/correctness/useExhaustiveDependencies: what is drawn already gets the new shapes.
  useEffect(() => void map.getSource<GeoJSONSource>(source)?.setData(shapes), [shapes]);

  const draw = useEffectEvent(() => {
    if (!map.getSource(source)) map.addSource(source, { type: 'geojson', data: shapes });
    if (!map.getLayer(layer.id)) map.addLayer(layer);
  });
  const look = JSON.stringify(layer);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a layer with another look is another layer.
  useEffect(() => {
    draw();
    // A new style has no shapes of the old one.
    const styled = map.on('style.load', () => draw());
    return () => {
      styled.unsubscribe();
      if (map.getLayer(layer.id)) map.removeLayer(layer.id);
      if (map.getSource(source)) map.removeSource(source);
    };
  }, [map, look, source]);
  return null;
});
