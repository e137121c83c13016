import workerUrl from 'maplibre-gl/dist/maplibre-gl-worker.mjs?worker&url';
import { loadPatiently } from '#platform/client/load-patiently.ts';

/** The worker of the maps as an address within the page: a map whose worker can't load stays empty. */
async function fetchWorker(): Promise<string> {
  const answer = await fetch(workerUrl);
  if (!answer.ok) throw new Error(`The map's worker can't be loaded: ${answer.status}`);
  return URL.createObjectURL(await answer.blob());
}

type Renderer = typeof import('./renderer.ts');

async function load(): Promise<Renderer> {
  const [renderer, worker] = await Promise.all([import('./renderer.ts'), fetchWorker()]);
  renderer.prepareWorker(worker);
  return renderer;
}

let loading: Promise<Renderer> | undefined;
let isAnyMapWaiting = false;

/** Loads the renderer of the maps: `ahead` of the first one, where there is time for it. */
export function loadRenderer({ ahead = false } = {}): Promise<Renderer> {
  if (!ahead) isAnyMapWaiting = true;
  loading ??= loadPatiently(load, { isWanted: () => isAnyMapWaiting });
  return loading;
}
