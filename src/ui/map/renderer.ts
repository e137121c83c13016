import 'maplibre-gl/dist/maplibre-gl.css';
import { prewarm, setWorkerUrl } from 'maplibre-gl';

// The renderer is large: load this file on demand, and take nothing but types from the library elsewhere.
export { Map as MapLibreMap, Marker, Popup } from 'maplibre-gl';

/** Starts the worker of the maps ahead of the first one. */
export function prepareWorker(url: string): void {
  setWorkerUrl(url);
  prewarm();
}
