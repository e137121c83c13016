/*
 * Draws signs as inline SVG: `Icon` looks up a path by its name and strokes it without filling it,
 * so closed shapes stay outlines. The drawing scales as a whole, lines included: a stroke of 2 on
 * the square of 24 is 4 pixels wide at a `size` of 48. The default size is in `em` and so grows
 * with the surrounding text. Whether a `label` is given decides what a screen reader gets: a named
 * image, or nothing at all.
 */
import { observer } from 'mobx-react-lite';

/** Line drawings on a square of 24, in the colour of the text around them. */
const drawings = {
  alert: 'M12 4 2.8 20h18.4L12 4Zm0 6v4.5m0 2.8v.2',
  appStore: 'M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18Zm1.5 4-5 9.5m2-9.5 5 9.5M7 14h10',
  arrow: 'M20.5 3.5 3.5 10.8l7.2 2.5 2.5 7.2 7.3-17Z',
  back: 'm15 5-7 7 7 7',
  bell: 'M6 17V11a6 6 0 0 1 12 0v6l1.5 2h-15L6 17Zm4 4.5h4',
  bolt: 'M13 3 5 14h6l-1 7 8-11h-6l1-7Z',
  bulb: 'M9.5 17.5c0-2.5-3.5-4-3.5-8a6 6 0 0 1 12 0c0 4-3.5 5.5-3.5 8h-5Zm.5 3.5h4',
  camera: 'M4 8h4l1.5-3h5L16 8h4v11H4V8Zm8 2a3.25 3.25 0 1 0 0 6.5A3.25 3.25 0 0 0 12 10Z',
  chat: 'M4 5h16v11h-9l-4 4v-4H4V5Zm4 4h8m-8 3h5',
  check: 'm5 12.5 5 5L19.5 7',
  clock: 'M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18Zm0 4v5.5l3.5 2',
  close: 'm6 6 12 12M18 6 6 18',
  cube: 'm12 3 8 4.5v9L12 21l-8-4.5v-9L12 3Zm0 9v9m0-9 8-4.5M12 12 4 7.5',
  download: 'M12 4v11m-5-4.5 5 5 5-5M5 20h14',
  enlarge: 'M14 4h6v6m0-6-6 6M10 20H4v-6m0 6 6-6',
  googlePlay: 'M6 3.5v17L19.5 12 6 3.5Zm0 0 9 11.5m-9 5.5L15 9',
  info: 'M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18Zm0 8v6m0-9.7v.2',
  leave: 'M10 4H5v16h5m0-8h10m-4-4 4 4-4 4',
  list: 'M4 6h.2M4 12h.2M4 18h.2M8.5 6H20M8.5 12H20M8.5 18H20',
  marker: 'M12 21.5S5 14.8 5 9.8a7 7 0 0 1 14 0c0 5-7 11.7-7 11.7Zm0-9.2a2.5 2.5 0 1 0 0-5 2.5 2.5 0 0 0 0 5Z',
  medal: 'M12 10.5a5 5 0 1 0 0 10 5 5 0 0 0 0-10ZM9 11 5.5 3.5h4L12 9l2.5-5.5h4L15 11',
  move: 'M12 3v18M3 12h18M9 6l3-3 3 3M9 18l3 3 3-3M6 9l-3 3 3 3m12-6 3 3-3 3',
  next: 'm9 5 7 7-7 7',
  outside: 'M13 5h6v6M19 5l-9 9M10 5H5v14h14v-5',
  pause: 'M8.5 5v14m7-14v14',
  people:
    'M9 11.5a3.5 3.5 0 1 0 0-7 3.5 3.5 0 0 0 0 7Zm-6.5 8c0-3.3 2.7-5 6.5-5s6.5 1.7 6.5 5M16 4.7a3.5 3.5 0 0 1 0 6.6m2 3.6c2.2.6 3.5 2.1 3.5 4.6',
  picture: 'M4 5h16v14H4V5Zm0 11 5-5 4 4 3-2.5 4 3.5M15.5 9v.2',
  plane: 'M21 3 10 14M21 3l-6.5 18L10 14 3 9.5 21 3Z',
  play: 'M8 4.5v15L19.5 12 8 4.5Z',
  refresh: 'M19.5 12a7.5 7.5 0 1 1-2.2-5.3L20 9.4m0-5.4v5.4h-5.4',
  scan: 'M4 8V4h4m8 0h4v4m0 8v4h-4m-8 0H4v-4m4-8h3v3H8V8Zm5 0h3v3h-3V8Zm-5 5h3v3H8v-3Zm5 0v3h3v-3',
  settings:
    'M10.2 5.6l.3-2.7h3l.3 2.7 1.5.7 2.1-1.8 2.1 2.1-1.8 2.1.7 1.5 2.7.3v3l-2.7.3-.7 1.5 1.8 2.1-2.1 2.1-2.1-1.8-1.5.7-.3 2.7h-3l-.3-2.7-1.5-.7-2.1 1.8-2.1-2.1 1.8-2.1-.7-1.5-2.7-.3v-3l2.7-.3.7-1.5-1.8-2.1 2.1-2.1 2.1 1.8 1.5-.7ZM12 9a3 3 0 1 0 0 6 3 3 0 0 0 0-6Z',
  share: 'M12 15V4m-4 4 4-4 4 4M6 11H5v9h14v-9h-1',
  snowflake:
    'M12 3v18M4.2 7.5l15.6 9M19.8 7.5l-15.6 9M9.5 4.5 12 7l2.5-2.5m-5 15L12 17l2.5 2.5M4 11l3.5-.9L6.6 6.5m10.8 11L16.5 14l3.5-.9M20 11l-3.5-.9.9-3.6M4 13.1l3.5.9-.9 3.5',
  switch: 'M4 8.5h15m-4-4 4 4-4 4M20 15.5H5m4 4-4-4 4-4',
  target: 'M12 5.5a6.5 6.5 0 1 0 0 13 6.5 6.5 0 0 0 0-13Zm0-3.5v5m0 10v5M2 12h5m10 0h5m-10-.1v.2',
} satisfies Record<string, string>;

/**
 * The table uses `satisfies` rather than a type annotation, so its keys stay literal and a
 * misspelled name fails the type check; annotated as a `Record<string, string>`, it would let
 * every string pass here. Renaming a key therefore shows up wherever the old name is written out.
 * A new path should keep about 1 unit away from the edges of the square, as half of the stroke
 * lies outside the path. Dots are very short lines: with round caps, the `h.2` in `list` becomes
 * 2.2 units long and 2 high.
 */
export type IconName = keyof typeof drawings;

/** A sign beside a text. Without a text it needs a `label` for those who can't see it. */
export const Icon = observer(
  ({ name, label, size = '1.25em' }: { name: IconName; label?: string; size?: string | number }) => (
    <svg
      viewBox="0 0 24 24"
      width={size}
      height={size}
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      strokeLinecap="round"
      strokeLinejoin="round"
      style={{ flex: 'none' }}
      role={label && 'img'}
      aria-label={label}
      aria-hidden={!label}
    >
      <path d={drawings[name]} />
    </svg>
  ),
);
