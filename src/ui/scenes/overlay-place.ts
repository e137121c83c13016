import { fitHomography, type Point, project } from '#core/image-targets/homography.ts';

const rounded = (value: number) => Math.round(value * 1000) / 1000;

/**
 * How wide and how high an overlay is, where the width of the picture under it is 1: a wide one is as high as that
 * picture, an upright one as wide. Both ratios are width by height.
 */
export function overlayScale(overlayRatio: number, trackerRatio: number): { x: number; y: number } {
  const [overlay, tracker] = [rounded(overlayRatio), rounded(trackerRatio)];
  const isWide = tracker < 1 ? overlay >= 1 : overlay > 1;
  return isWide ? { x: rounded(overlay / tracker), y: rounded(1 / tracker) } : { x: 1, y: rounded(1 / overlay) };
}

/** The transform from the pixels of a camera's frame to those of a box that it covers, centred. */
export function coverBox(frame: { width: number; height: number }, box: { width: number; height: number }) {
  const scale = Math.max(box.width / frame.width, box.height / frame.height);
  const [left, top] = [(box.width - frame.width * scale) / 2, (box.height - frame.height * scale) / 2];
  return ({ x, y }: Point): Point => ({ x: left + x * scale, y: top + y * scale });
}

interface Placing {
  /** The picture under the overlay, by its corners on the screen: clockwise, its upper left one first. */
  corners: readonly Point[];
  trackerRatio: number;
  /** The overlay's own size. */
  width: number;
  height: number;
}

/** The CSS transform that lays an overlay from the screen's upper left onto the picture; none where that can't be. */
export function overlayTransform({ corners, trackerRatio, width, height }: Placing): string | undefined {
  const tall = 1 / trackerRatio;
  const places = [0, 1, 2, 3].map(i => ({ x: i === 1 || i === 2 ? 1 : 0, y: i > 1 ? 1 : 0 }));
  const onScreen = fitHomography(
    places.map(({ x, y }, i) => ({ from: { x, y: y * tall }, to: corners[i] ?? { x, y } })),
  );
  if (!onScreen) return undefined;
  const scale = overlayScale(width / height, trackerRatio);
  const laid = fitHomography(
    places.map(({ x, y }) => ({
      from: { x, y },
      to: project(onScreen, { x: 0.5 + (x - 0.5) * scale.x, y: tall / 2 + (y - 0.5) * scale.y }),
    })),
  );
  if (!laid) return undefined;
  const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0, h = 0] = laid;
  const [p, q] = [1 / width, 1 / height];
  return `matrix3d(${[a * p, d * p, 0, g * p, b * q, e * q, 0, h * q, 0, 0, 1, 0, c, f, 0, 1].map(value => value.toFixed(9))})`;
}
