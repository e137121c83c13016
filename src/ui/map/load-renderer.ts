import workerUrl from 'maplibre-gl/dist/maplibre-gl-worker.mjs?worker&url';
import { observable, runInAction, when } from 'mobx';
import { loadPatiently } from '#platform/client/load-patiently.ts';
import { isAnyLoading } from '../loadable.tsx';

/** The worker of the maps as an address within the page: a map whose worker can't load stays empty. */
async function fetchWorker(): Promise<string> {
  const answer = await fetch(workerUrl);
  if (!answer.ok) throw new Error(`The map's worker can't be loaded: ${answer.status}`);
  return URL.createObjectURL(await answer.blob());
}

type Renderer = typeof import('./renderer.ts');

const isAnyMapWaiting = observable.box(false);

async function load(): Promise<Renderer> {
  // It is larger than all else: on a thin line the pages of the game would never come beside it.
  await when(() => isAnyMapWaiting.get() || !isAnyLoading());
  const [renderer, worker] = await Promise.all([import('./renderer.ts'), fetchWorker()]);
  renderer.prepareWorker(worker);
  return renderer;
}

let loading: Promise<Renderer> | undefined;

/** Loads the renderer of the maps: `ahead` of the first one, where there is time for it. */
export function loadRenderer({ ahead = false } = {}): Promise<Renderer> {
  if (!ahead) runInAction(() => isAnyMapWaiting.set(true));
  loading ??= loadPatiently(load, { isWanted: () => isAnyMapWaiting.get() });
  return loading;
}
