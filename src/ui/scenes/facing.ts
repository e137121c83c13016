import { inRadians } from '#core/geometry.ts';

/** Three numbers: east, north and up, or right, up and backwards as somebody looks. */
export type Vector = readonly [number, number, number];

/** The directions in the world of a phone's right side, top and back, as its screen is turned now. */
export interface Facing {
  right: Vector;
  up: Vector;
  back: Vector;
}

export const degrees = (angle: number): number => (angle * 180) / Math.PI;

/** The facing by the angles that browsers tell, in degrees; `screen`: how the phone's picture is turned. */
export function facingOf(alpha: number, beta: number, gamma: number, screen = 0): Facing {
  const [ca, sa] = [Math.cos(inRadians(alpha)), Math.sin(inRadians(alpha))];
  const [cb, sb] = [Math.cos(inRadians(beta)), Math.sin(inRadians(beta))];
  const [cg, sg] = [Math.cos(inRadians(gamma)), Math.sin(inRadians(gamma))];
  const x: Vector = [ca * cg - sa * sb * sg, sa * cg + ca * sb * sg, -cb * sg];
  const y: Vector = [-sa * cb, ca * cb, sb];
  const back: Vector = [ca * sg + sa * sb * cg, sa * sg - ca * sb * cg, cb * cg];
  const [cs, ss] = [Math.cos(inRadians(screen)), Math.sin(inRadians(screen))];
  const mixed = (a: Vector, p: number, b: Vector, q: number): Vector => [
    a[0] * p + b[0] * q,
    a[1] * p + b[1] * q,
    a[2] * p + b[2] * q,
  ];
  return { right: mixed(x, cs, y, -ss), up: mixed(x, ss, y, cs), back };
}

/** The direction of the phone's camera: degrees from north over east, and above the horizon. */
export function directionOf({ back: [x, y, z] }: Facing): { heading: number; height: number } {
  return { heading: degrees(Math.atan2(-x, -y)), height: degrees(Math.asin(Math.max(-1, Math.min(1, -z)))) };
}

/** An angle between -180 and 180 degrees. */
export const halfTurn = (angle: number): number => ((((angle + 180) % 360) + 360) % 360) - 180;

interface Orientation extends DeviceOrientationEvent {
  /** On iPhones: degrees from north over east. */
  webkitCompassHeading?: number;
}

/** Tells each move of the phone. Only with `toNorth` are the directions those of the world, where these are known. */
export function watchFacing(told: (facing: Facing) => void, { toNorth = false } = {}): () => void {
  const name = toNorth && 'ondeviceorientationabsolute' in window ? 'deviceorientationabsolute' : 'deviceorientation';
  const moved = (event: Event) => {
    const { alpha, beta, gamma, webkitCompassHeading } = event as Orientation;
    if (beta === null || gamma === null) return;
    const turn = toNorth && webkitCompassHeading !== undefined ? -webkitCompassHeading : (alpha ?? 0);
    told(facingOf(turn, beta, gamma, window.screen.orientation?.angle ?? 0));
  };
  window.addEventListener(name, moved);
  return () => window.removeEventListener(name, moved);
}

type Guarded = { requestPermission?(): Promise<'granted' | 'denied'> } | undefined;

/** Asks whether the page may know how the phone moves, on systems that want that. Only a tap may ask. */
export const askForSensor = async (event: 'DeviceOrientationEvent' | 'DeviceMotionEvent'): Promise<boolean> =>
  ((await (globalThis[event] as Guarded)?.requestPermission?.()) ?? 'granted') === 'granted';
