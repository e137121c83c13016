import { loadPatiently } from '../load-patiently.ts';

/** Loads what draws maps: ahead of the first map, where there is time for it. */
export const loadRenderer = () => loadPatiently(() => import('./renderer.ts'));
