import type { Position } from '#core/geometry.ts';
import type { DrawnMap } from '#ui/map/map-view.tsx';

/** Pans the map to a place; where a pop-up stands above it, the two of them come to the middle. */
export function bringIntoView(map: DrawnMap['map'], at: Position): void {
  const popup = map.getContainer().querySelector<HTMLElement>('.maplibregl-popup');
  map.panTo(at, { offset: [0, (popup?.offsetHeight ?? 0) / 2] });
}
