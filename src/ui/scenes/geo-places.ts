import { circlePolygon, distanceAndAngle } from '#core/geometry.ts';
import type { Facing, Vector } from './facing.ts';

export interface Place {
  latitude: number;
  longitude: number;
}

/** Stands for the place of a phone that doesn't tell it: the pictures stand around their player, wherever that is. */
export const anywhere: Place = { latitude: 0, longitude: 0 };

const radius = 250;
const vertices = [0, 3, 7, 11];

/** The places of a picture's copies around a player. */
export function placesAround({ latitude, longitude }: Place): Place[] {
  const { LatLng } = circlePolygon({ lat: latitude, lng: longitude }, radius, 16);
  return vertices.flatMap(i => {
    const [lat, lng] = LatLng[i] ?? [];
    return lat === undefined || lng === undefined ? [] : [{ latitude: lat, longitude: lng }];
  });
}

/** The size of a picture in metres. A wide one is a little smaller than an upright one of the same shape. */
export function baseScale(width: number, height: number): { scaleX: number; scaleY: number } {
  const ratio = height / width;
  return ratio < 1 ? { scaleX: (1 / ratio) * 200 * 0.8, scaleY: 200 } : { scaleX: 200, scaleY: ratio * 200 };
}

/** The way from one place to another, in metres to the east and to the north. */
export function wayBetween(from: Place, to: Place): [east: number, north: number] {
  const { distance, angle } = distanceAndAngle(from.latitude, from.longitude, to.latitude, to.longitude);
  const direction = (angle * Math.PI) / 180;
  return [Number(distance) * Math.sin(direction), Number(distance) * Math.cos(direction)];
}

const times = (a: Vector, b: Vector) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];

/**
 * The CSS transform of a picture that stands upright in the world and faces the player, in a box whose `perspective` is
 * `focus`. The picture is centred in that box.
 */
export function standingTransform(facing: Facing, [east, north]: readonly [number, number], focus: number): string {
  const distance = Math.hypot(east, north) || 1;
  const inView = (vector: Vector) => [
    times(vector, facing.right),
    // CSS counts downwards.
    -times(vector, facing.up),
    times(vector, facing.back),
  ];
  const right = inView([north / distance, -east / distance, 0]);
  const down = inView([0, 0, -1]);
  const towards = inView([-east / distance, -north / distance, 0]);
  const [x = 0, y = 0, z = 0] = inView([east, north, 0]);
  const columns = [...right, 0, ...down, 0, ...towards, 0, x, y, z + focus, 1];
  return `matrix3d(${columns.map(value => value.toFixed(6)).join()})`;
}
