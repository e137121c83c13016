import type { Pair, Position } from './geometry.ts';

/** One area as a GeoJSON feature. */
export const polygonFeature = (ring: Pair[], id: string) => ({
  id,
  type: 'Feature' as const,
  geometry: { type: 'Polygon' as const, coordinates: [ring] },
});

/** The layer that fills a source's areas. */
export const fillLayer = (id: string, source: string, opacity: number, colour = '#000') => ({
  id,
  type: 'fill' as const,
  source,
  paint: { 'fill-opacity': opacity, 'fill-color': colour },
});

/** The part of a trigger that a map shows. */
export interface MapTrigger {
  active?: unknown;
  visible?: unknown;
  latlng?: Position | null;
  hasSticky?: unknown;
  eventManualTriggerAllowed?: unknown;
  radius?: unknown;
  activeTimeout?: { timestamp?: Date | null } | null;
}

const shown = ({ activeTimeout, latlng, ...trigger }: MapTrigger) => [
  trigger.active,
  trigger.visible,
  latlng?.lat,
  latlng?.lng,
  trigger.hasSticky,
  trigger.eventManualTriggerAllowed,
  trigger.radius,
  activeTimeout?.timestamp?.getTime(),
];

/**
 * Whether a map may keep its circles and markers. An empty new list counts as equal: maps test by themselves for one
 * that has just become empty.
 */
export function isSameOnMap(next?: readonly MapTrigger[] | null, shownNow?: readonly MapTrigger[] | null): boolean {
  if (!next?.length) return true;
  if (next.length !== shownNow?.length) return false;
  return next.every((trigger, i) => {
    const other = shown(shownNow[i] ?? {});
    return shown(trigger).every((value, at) => value === other[at]);
  });
}
