import workerUrl from 'maplibre-gl/dist/maplibre-gl-worker.mjs?worker&url';
import { loadPatiently } from '../load-patiently.ts';

/** A map whose worker can't load stays empty, so it starts from what is here already. */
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

/** Loads what draws maps: ahead of the first map, where there is time for it. */
export function loadRenderer(): Promise<Renderer> {
  loading ??= loadPatiently(load).catch(error => {
    loading = undefined;
    throw error;
  });
  return loading;
}
