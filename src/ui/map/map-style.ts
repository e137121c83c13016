import type { MapLibreMap } from 'maplibre-gl';
import { isReachable, webAddress } from './mapbox-addresses.ts';
import type { MapStyle } from './plain-style.ts';

interface Wanted {
  /** The best first: each stands in for those before it. */
  addresses: readonly string[];
  accessToken?: string;
  /** Shows while nothing else can. */
  plain: MapStyle;
  onReconnect(listener: () => void): () => void;
}

/** Shows the best style that can be loaded, until it is stopped. */
export function showStyle(map: MapLibreMap, { addresses, accessToken, plain, onReconnect }: Wanted): () => void {
  const reachable = addresses.filter(address => isReachable(address, accessToken));
  let attempt = 0;
  let isBest = false;

  async function load(from: number): Promise<void> {
    const mine = ++attempt;
    for (const address of reachable.slice(from)) {
      const style = await fetchStyle(webAddress(address, accessToken)).catch(error => {
        console.warn(`The map style ${address} can't be loaded.`, error);
      });
      if (mine !== attempt) return;
      if (!style) continue;
      isBest = address === reachable[0];
      map.setStyle(style);
      return;
    }
    isBest = !reachable.length;
    map.setStyle(plain);
  }

  const failed = map.on('error', event => {
    console.warn(event.error);
    // A tile that is missing spoils no map. What replaces the best style is never replaced itself.
    if (isBest && !('tile' in event)) void load(1);
  });
  const stopListening = onReconnect(() => !isBest && void load(0));
  void load(0);
  return () => {
    attempt++;
    failed.unsubscribe();
    stopListening();
  };
}

async function fetchStyle(address: string): Promise<MapStyle> {
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`Answered with ${answer.status}.`);
  return answer.json();
}
