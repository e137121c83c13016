import './geo.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { CameraFeed } from './cameras.ts';
import { type Facing, type Vector, watchFacing } from './facing.ts';
import { FullView } from './full-view.tsx';
import { anywhere, baseScale, type Place, standingTransform, wayBetween } from './geo-places.ts';

/** The part of a circle that the camera sees from the top of the screen to its foot. */
const angleOfView = (60 * Math.PI) / 180;
/** Metres that a position has to move to count: smaller steps come from its inaccuracy. */
const leastWay = 40;
/** The part of each move of the phone that counts at once: hands tremble. */
const smoothing = 0.25;

interface GeoarViewerProps {
  src: string;
  /** The places of the copies, and the position around which they were placed. */
  entities: readonly Place[];
  start: Place;
  /** The phone can't tell where north is: the picture also shows flat. */
  noCompass: boolean;
  stopHandler(): void;
}

const between = (before: Vector, now: Vector): Vector => {
  const mix = (i: 0 | 1 | 2) => before[i] + smoothing * (now[i] - before[i]);
  return [mix(0), mix(1), mix(2)];
};
const nearer = (before: Facing, now: Facing): Facing => ({
  right: between(before.right, now.right),
  up: between(before.up, now.up),
  back: between(before.back, now.back),
});

/** Shows copies of a picture at their places in the world, as the phone turns. */
export const GeoarViewer = observer(({ src, entities, start, noCompass, stopHandler }: GeoarViewerProps) => {
  const video = useRef<HTMLVideoElement>(null);
  const world = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const box = world.current;
    if (!box || !video.current) return;
    let here = start;
    let facing: Facing | undefined;
    const draw = () => {
      const focus = Math.max(box.clientWidth, box.clientHeight) / 2 / Math.tan(angleOfView / 2);
      box.style.perspective = `${focus}px`;
      [...box.children].forEach((copy, i) => {
        const entity = entities[i];
        if (!facing || !entity || !(copy instanceof HTMLImageElement) || !copy.naturalWidth) return;
        const { scaleX, scaleY } = baseScale(copy.naturalWidth, copy.naturalHeight);
        Object.assign(copy.style, {
          width: `${scaleX}px`,
          height: `${scaleY}px`,
          left: `${(box.clientWidth - scaleX) / 2}px`,
          top: `${(box.clientHeight - scaleY) / 2}px`,
          transform: standingTransform(facing, wayBetween(here, entity), focus),
          visibility: 'visible',
        });
      });
    };
    const feed = new CameraFeed(video.current);
    // Without a camera the pictures stand in the dark.
    feed.open({ facingMode: 'environment' }).catch(error => console.warn(error));
    const stopFacing = watchFacing(
      now => {
        facing = facing ? nearer(facing, now) : now;
        draw();
      },
      { toNorth: true },
    );
    const stopPosition = phone.watchPosition(
      ({ coords }) => {
        if (start !== anywhere && Math.hypot(...wayBetween(here, coords)) >= leastWay) here = coords;
      },
      () => {},
      60_000,
    );
    return () => {
      stopFacing();
      stopPosition();
      feed.close();
    };
  }, [entities, start]);

  return (
    <FullView
      label={i18n.__('player_assignments_ar_enter')}
      message={fixed.findArContent}
      onClose={stopHandler}
      scene={
        <>
          <video ref={video} playsInline muted />
          <div ref={world} className="geoWorld">
            {entities.map(({ latitude, longitude }) => (
              <img key={`${latitude} ${longitude}`} src={src} alt="" style={{ visibility: 'hidden' }} />
            ))}
          </div>
        </>
      }
    >
      {noCompass && (
        <div className="flatPicture">
          <img src={src} alt="" />
        </div>
      )}
    </FullView>
  );
});
