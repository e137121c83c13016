import workerUrl from 'maplibre-gl/dist/maplibre-gl-worker.mjs?worker&url';
import { loadPatiently } from '../load-patiently.ts';

/** A map whose worker can't load stays empty. The browser keeps the file for it. */
async function fetchWorker(): Promise<void> {
  const answer = await fetch(workerUrl);
  if (!answer.ok) throw new Error(`The map's worker can't be loaded: ${answer.status}`);
  await answer.arrayBuffer();
}

/** Loads what draws maps: ahead of the first map, where there is time for it. */
export const loadRenderer = () =>
  loadPatiently(async () => {
    const [renderer] = await Promise.all([import('./renderer.ts'), fetchWorker()]);
    renderer.prepareWorker(workerUrl);
    return renderer;
  });
