/** Decimal degrees. */
export interface Position {
  lat: number;
  lng: number;
}

/** Latitude and longitude in either order. */
export type Pair = [number, number];

export const inRadians = (degrees: number) => (degrees * Math.PI) / 180;

// A radius in metres is taken as thousandths of a statute mile, so circles reach 1.61 times as far: stored games rely
// on that size.
const degreesPerThousand = 0.014483;
/** How many real metres a circle reaches for each metre of its radius. */
export const reachOfCircles = 1.61044;

/** The latitude and longitude that lie `radius` away from the centre at an angle counted from east towards north. */
function onCircle(centre: Position, radius: number, angle: number): Position {
  const reach = (radius / 1000) * degreesPerThousand;
  return {
    lat: centre.lat + reach * Math.sin(angle),
    lng: centre.lng + (reach / Math.cos(inRadians(centre.lat))) * Math.cos(angle),
  };
}

/** The closed outline of a trigger's area, drawn on every map and tested by the geofence; its last point is its first. */
export function circlePolygon(centre: Position, radius: number, segments = 50): { LatLng: Pair[]; LngLat: Pair[] } {
  const vertices = Array.from({ length: segments + 1 }, (_, i) =>
    onCircle(centre, radius, (2 * Math.PI * i) / segments),
  );
  return {
    LatLng: vertices.map(({ lat, lng }) => [lat, lng]),
    LngLat: vertices.map(({ lat, lng }) => [lng, lat]),
  };
}

/** Whether a point lies in a closed ring of points, by the crossings of a ray. */
export function pointInPolygon([x, y]: Readonly<Pair>, ring: readonly Readonly<Pair>[]): boolean {
  let inside = false;
  let [x0, y0] = ring.at(-1) ?? [0, 0];
  for (const [x1, y1] of ring) {
    if (y1 > y !== y0 > y && x < x1 + ((x0 - x1) * (y - y1)) / (y0 - y1)) inside = !inside;
    [x0, y0] = [x1, y1];
  }
  return inside;
}

/** A random point on a ring around a point, with whole-numbered radius and direction. */
export function randomLatLng(
  centre: { lat: number | string; lng: number | string },
  from: number,
  to: number,
): Position {
  const least = Math.min(from, to);
  const radius = least + Math.round(Math.random() * (to - least));
  const degrees = Math.round(Math.random() * 360);
  return onCircle({ lat: Number(centre.lat), lng: Number(centre.lng) }, radius, inRadians(degrees));
}

/** Great-circle distance in whole metres, as text, and the bearing from the first point to the second, 0 to 360. */
export function distanceAndAngle(lat1: number, lng1: number, lat2: number, lng2: number) {
  const from = inRadians(lat1);
  const to = inRadians(lat2);
  const east = inRadians(lng2 - lng1);
  const a = Math.sin((to - from) / 2) ** 2 + Math.cos(from) * Math.cos(to) * Math.sin(east / 2) ** 2;
  const metres = 6_371_000 * 2 * Math.atan2(Math.sqrt(a), Math.sqrt(1 - a));
  const bearing = Math.atan2(
    Math.sin(east) * Math.cos(to),
    Math.cos(from) * Math.sin(to) - Math.sin(from) * Math.cos(to) * Math.cos(east),
  );
  return { distance: metres.toFixed(0), angle: ((bearing * 180) / Math.PI + 360) % 360 };
}

/** Whether two points lie less than half a metre apart. */
export const isSamePlace = (one: Position, other: Position): boolean =>
  distanceAndAngle(one.lat, one.lng, other.lat, other.lng).distance === '0';

/** The same point with at most that many decimals. */
export const trimGeoLocation = ({ lat, lng }: Position, decimals: number): Position => ({
  lat: Number(lat.toFixed(decimals)),
  lng: Number(lng.toFixed(decimals)),
});
