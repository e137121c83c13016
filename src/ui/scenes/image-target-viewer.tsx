/*
 * Runs the tracking on the camera's video and lays the overlay picture where a frame shows the
 * target. Each sight goes from pixels of the frame to pixels of the view, is steadied, and becomes
 * a CSS transform. That is written straight to the image's style, so following the picture needs
 * no new rendering for each frame. React's state holds only whether the target was found since the
 * start or the last reset, and the settings of the open camera, which the switcher shows.
 */
import './image-target.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { Icon } from '../icon.tsx';
import type { Camera, Cameras, CameraWish } from './cameras.ts';
import { FullView } from './full-view.tsx';
import { ImageTracking, type Sight } from './image-tracking.ts';
import { coverBox, overlayTransform } from './overlay-place.ts';
import { Steady } from './steady.ts';

interface SwitcherProps {
  cameras: readonly Camera[];
  current: MediaTrackSettings | undefined;
  onChoose(camera: CameraWish): void;
}

const CameraSwitcher = observer(({ cameras, current, onChoose }: SwitcherProps) => {
  if (cameras.length < 2) return null;
  if (cameras.length === 2) {
    // Without settings, or with a camera that doesn't tell where it faces, the back one is taken
    // as current, so the first press asks for the front one.
    const other = current?.facingMode === 'user' ? 'environment' : 'user';
    return (
      <button type="button" className="sceneButton" onClick={() => onChoose({ facingMode: other })}>
        <Icon name="refresh" size={30} label={i18n.__('player_camera')} />
      </button>
    );
  }
  // From three cameras on, facing no longer tells them apart, so the choice goes by deviceId. The
  // number in a label is the place in the whole list: with a front camera first, the back ones are
  // 1 and 2.
  return (
    <select
      className="cameraChoice"
      aria-label={i18n.__('player_camera')}
      value={current?.deviceId}
      onChange={({ currentTarget }) => onChoose({ facingMode: 'environment', deviceId: currentTarget.value })}
    >
      {cameras.map(({ deviceId, facingMode }, i) => (
        <option key={deviceId} value={deviceId}>
          {facingMode === 'user' ? fixed.frontCamera : `${fixed.backCamera} ${i}`}
        </option>
      ))}
    </select>
  );
});

interface ImageTargetViewerProps {
  /** Addresses of the image target's file and of the picture to lay on it. */
  mindFileUrl: string;
  augmentationUrl: string;
  cameras: Cameras;
  stopHandler(): void;
}

/** Lays a picture over another one wherever the camera sees that. */
export const ImageTargetViewer = observer(
  ({ mindFileUrl, augmentationUrl, cameras, stopHandler }: ImageTargetViewerProps) => {
    const view = useRef<HTMLDivElement>(null);
    const video = useRef<HTMLVideoElement>(null);
    const overlay = useRef<HTMLImageElement>(null);
    const tracking = useRef<ImageTracking>(undefined);
    const [targetFound, setTargetFound] = useState(false);
    const [currentDevice, setCurrentDevice] = useState<MediaTrackSettings>();

    useEffect(() => {
      if (!video.current) return;
      const steady = new Steady();
      const place = (sight: Sight | undefined) => {
        if (!overlay.current || !view.current) return;
        // Once the picture is lost, its old corners must not pull on the place where it is next
        // seen. targetFound stays true, so the hint to scan doesn't return with every short loss.
        if (!sight) steady.forget();
        else setTargetFound(true);
        const { naturalWidth: width, naturalHeight: height, style } = overlay.current;
        // naturalWidth is 0 until the overlay's file has loaded: without a size there is no ratio
        // to fit, and the image stays hidden.
        const transform = sight && width ? transformOf(sight, { width, height }) : undefined;
        style.visibility = transform ? 'visible' : 'hidden';
        // The matrix is worked out for the picture's natural size, so the element must have just
        // that size.
        if (transform) Object.assign(style, { transform, width: `${width}px`, height: `${height}px` });
      };
      // The video is taken to fill the view, cut off where it is too large. In a view of 360 × 740
      // a frame of 360 × 480 grows by 740 / 480, to 555 pixels wide, and 97.5 are lost on each
      // side.
      const transformOf = ({ corners, frame, trackerRatio }: Sight, size: { width: number; height: number }) => {
        const { clientWidth = 0, clientHeight = 0 } = view.current ?? {};
        const seen = corners.map(coverBox(frame, { width: clientWidth, height: clientHeight }));
        // The corners go in as one flat row, x before y, and must be read back in the same order:
        // corner 2 is at 4 and 5.
        const values = steady.next(
          seen.flatMap(({ x, y }) => [x, y]),
          performance.now(),
        );
        const steadied = seen.map((corner, i) => ({ x: values[2 * i] ?? corner.x, y: values[2 * i + 1] ?? corner.y }));
        return overlayTransform({ corners: steadied, trackerRatio, ...size });
      };

      const running = new ImageTracking(video.current, {
        // It may name running because onReady comes only after the first answer of the worker,
        // long after the constructor has returned.
        onReady: () => setCurrentDevice(running.currentDevice),
        onFrame: place,
      });
      tracking.current = running;
      // A missing file never comes: the player goes back from here.
      running
        .start(mindFileUrl, { facingMode: 'environment', deviceId: cameras.chosen })
        .catch(error => console.warn(error));
      // Another file or another chosen camera ends this tracking and begins a new one, with a
      // Steady of its own.
      return () => running.stop();
    }, [mindFileUrl, cameras.chosen]);

    const switchDevice = async (camera: CameraWish) => {
      if (cameras.list.length === 2) setTargetFound(false);
      await tracking.current?.switchDevice(camera).catch(error => console.warn(error));
      // Read again even when the switch failed, so that the switcher shows what the feed now
      // reports rather than what was asked for.
      setCurrentDevice(tracking.current?.currentDevice);
    };

    return (
      <FullView
        ref={view}
        label={i18n.__('player_assignments_ar_enter')}
        message={!targetFound && i18n.__('player_assignments_ar_scan')}
        onClose={stopHandler}
        scene={
          <>
            <video ref={video} playsInline muted />
            <img ref={overlay} className="overlayPicture" src={augmentationUrl} alt="" />
          </>
        }
        buttons={<CameraSwitcher cameras={cameras.list} current={currentDevice} onChoose={switchDevice} />}
      >
        {!targetFound && (
          <div className="targetFrame">
            <span />
            <span />
            <span />
            <span />
          </div>
        )}
      </FullView>
    );
  },
);
