import type { MapLibreMap } from 'maplibre-gl';
import { webAddress } from './mapbox-addresses.ts';
import type { MapStyle } from './plain-style.ts';

interface Wanted {
  /** The addresses of styles, the best first: each stands in for those before it. */
  addresses: readonly string[];
  accessToken?: string;
  /** The style that shows while no other can. */
  plain: MapStyle;
  onReconnect(listener: () => void): () => void;
}

/** Shows the best style that can be loaded, until it is stopped. */
export function showStyle(map: MapLibreMap, { addresses, accessToken, plain, onReconnect }: Wanted): () => void {
  let attempt = 0;
  /** The style of the first address, while it shows: one that has taken its place is never replaced. */
  let best: MapStyle | undefined;
  let isSetting = false;

  async function load(from: number): Promise<void> {
    const mine = ++attempt;
    best = undefined;
    for (const [i, address] of addresses.entries()) {
      if (i < from) continue;
      const style = await fetchStyle(webAddress(address, accessToken)).catch(error => {
        console.warn(`The map style ${address} can't be loaded.`, error);
      });
      if (mine !== attempt) return;
      if (style) return set(style, i === 0);
    }
    set(plain, !addresses.length);
  }

  function set(style: MapStyle, isBest: boolean): void {
    if (isBest) best = style;
    isSetting = true;
    map.setStyle(style);
    isSetting = false;
  }

  const failed = map.on('error', event => {
    console.warn(event.error);
    // A style that is refused or lacks its data shows nothing. A missing tile, sign or letter spoils no map.
    const source = 'sourceId' in event && !('tile' in event) ? String(event.sourceId) : '';
    if (best && (isSetting || source in best.sources)) void load(1);
  });
  const stopListening = onReconnect(() => !best && void load(0));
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
  const { projection, ...style } = await answer.json();
  // Mapbox draws such a style from others, which have their own language: here it would stay empty.
  if (style.imports?.length) throw new Error('It is built on another style, which only its maker can draw.');
  // Mapbox's way to name a projection, for which the renderer refuses the whole style.
  return projection?.name ? style : { ...style, ...(projection && { projection }) };
}
