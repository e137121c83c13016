import 'maplibre-gl/dist/maplibre-gl.css';
import { prewarm, setWorkerUrl } from 'maplibre-gl';
import workerUrl from 'maplibre-gl/dist/maplibre-gl-worker.mjs?worker&url';

// The renderer is large: load this file on demand, and take nothing but types from the library elsewhere.
setWorkerUrl(workerUrl);
// The worker loads now, not with the first map.
prewarm();

export { Map as MapLibreMap, Marker, Popup } from 'maplibre-gl';
