import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { loadPatiently } from '#platform/client/load-patiently.ts';
import { gpxLines, type Line } from './gpx-lines.ts';
import { MapLayer } from './map-layer.tsx';

async function fetchLines(address: string): Promise<Line[]> {
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`The route ${address} was answered with ${answer.status}.`);
  return gpxLines(await answer.text());
}

interface GpxRouteProps {
  /** Names the route's source and layer on the map. */
  name: string;
  address: string;
  colour: string;
}

/** A route on the map. A file that can't be read shows none. */
export const GpxRoute = observer(({ name, address, colour }: GpxRouteProps) => {
  const [lines, setLines] = useState<Line[]>();
  useEffect(() => {
    let isOver = false;
    loadPatiently(() => fetchLines(address), { isWanted: () => false, givesUp: true })
      .catch(error => void console.warn(error))
      .then(read => isOver || setLines(read ?? undefined));
    return () => {
      isOver = true;
    };
  }, [address]);
  if (!lines) return null;
  return (
    <MapLayer
      source={name}
      shapes={{ type: 'MultiLineString', coordinates: lines }}
      layer={{
        id: name,
        type: 'line',
        source: name,
        layout: { 'line-join': 'round', 'line-cap': 'round' },
        paint: { 'line-color': colour, 'line-width': 8 },
      }}
    />
  );
});
