/*
 * Draws a picture of all directions on a canvas and redraws it whenever the direction of looking
 * changes. One effect owns the work outside React: it loads the picture, builds the sphere from it
 * and passes finger, arrow keys and the phone's facing to one shared `LookingAround`. Each of
 * these inputs ends in `show`, which turns the kept angles into a drawing. React itself renders
 * only the frame and the hint over the canvas.
 */
import './vr.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { Icon } from '../icon.tsx';
import { watchFacing } from './facing.ts';
import { FullView } from './full-view.tsx';
import { LookingAround } from './looking-around.ts';
import { Processing } from './processing.tsx';
import { makeSphere, reachOf } from './sphere.ts';

/** Degrees by which the picture has to be turned before the help disappears. */
const hasTurned = 20;
/** Milliseconds after which a picture that didn't come is asked for again. */
const beforeRetry = 3000;
/**
 * Degrees handed to `drag` for one press, in the same unit and with the same signs as a finger's
 * movement.
 */
const keys: Record<string, [right: number, up: number]> = {
  ArrowLeft: [-10, 0],
  ArrowRight: [10, 0],
  ArrowUp: [0, 10],
  ArrowDown: [0, -10],
};

interface VRViewerProps {
  vrUrl: string;
  stopHandler(): void;
  hasGyro: boolean;
}

/** Shows a picture of all directions: the player looks around by turning the phone, or with a finger. */
export const VRViewer = observer(({ vrUrl, stopHandler, hasGyro }: VRViewerProps) => {
  const canvas = useRef<HTMLCanvasElement>(null);
  // Undefined while the picture is awaited, true while the help shows, false once the player has
  // turned far enough.
  const [intro, setIntro] = useState<boolean>();
  // Another picture shows from the next opening.
  const [shownUrl] = useState(vrUrl);

  useEffect(() => {
    const element = canvas.current;
    if (!element) return;
    const looking = new LookingAround();
    let draw: ReturnType<typeof makeSphere> | undefined;
    // Does nothing visible before the picture has come, so inputs may call it at any time: the
    // angles are kept and the first drawing uses them.
    const show = () => {
      draw?.((looking.yaw * Math.PI) / 180, (looking.pitch * Math.PI) / 180);
      // An undefined `intro` stays undefined here, so turning early doesn't take away the sign of
      // waiting. Only the sideways angle counts: 20 degrees keep the help, 21 remove it.
      if (Math.abs(looking.yaw) > hasTurned) setIntro(isShown => isShown && false);
    };
    const picture = new Image();
    picture.crossOrigin = 'anonymous';
    picture.onload = () => {
      draw = makeSphere(element, picture);
      show();
      setIntro(true);
    };
    let retrying: ReturnType<typeof setTimeout> | undefined;
    const load = () => {
      picture.src = shownUrl;
    };
    picture.onerror = () => {
      // Each failure plans one more attempt, without a limit, until the picture comes or the
      // viewer closes.
      retrying = setTimeout(load, beforeRetry);
    };
    load();
    // Phones take the graphics away from a page that is left for another app.
    const lost = (event: Event) => event.preventDefault();
    const restored = () => {
      // A restored context has lost its textures and programs, so the sphere is built anew from
      // the picture still in memory. Before the first load there is nothing to rebuild, and
      // `onload` does it.
      if (draw) draw = makeSphere(element, picture);
      show();
    };
    // Browsers restore a lost context only if the default of the loss was prevented, so the two
    // listeners need each other.
    element.addEventListener('webglcontextlost', lost);
    element.addEventListener('webglcontextrestored', restored);

    let finger: { x: number; y: number } | undefined;
    const pressed = ({ clientX, clientY, pointerId }: PointerEvent) => {
      // With the capture, moves and the release still arrive here when the finger leaves the
      // canvas.
      element.setPointerCapture(pointerId);
      finger = { x: clientX, y: clientY };
    };
    const released = () => {
      finger = undefined;
    };
    const dragged = ({ clientX, clientY }: PointerEvent) => {
      if (!finger) return;
      const { clientWidth, clientHeight } = element;
      // The picture moves with the finger.
      const step = ((2 * reachOf(clientWidth, clientHeight)[0]) / clientWidth) * (180 / Math.PI);
      // `step` is degrees a pixel: the reach to one side, doubled, over the width. With a reach of
      // 0.5 and 400 pixels it is about 0.14, so a drag of 100 pixels turns by about 14 degrees.
      looking.drag((finger.x - clientX) * step, (clientY - finger.y) * step);
      finger = { x: clientX, y: clientY };
      show();
    };
    const keyPressed = ({ key }: KeyboardEvent) => {
      const move = keys[key];
      if (!move) return;
      looking.drag(...move);
      show();
    };
    element.addEventListener('pointerdown', pressed);
    element.addEventListener('pointermove', dragged);
    element.addEventListener('pointerup', released);
    element.addEventListener('pointercancel', released);
    window.addEventListener('keydown', keyPressed);
    window.addEventListener('resize', show);
    const stopFacing = watchFacing(facing => {
      looking.turnPhone(facing);
      show();
    });
    // The handlers go before the timer, so a late failure can't plan another attempt and a late
    // picture can't draw on a canvas that has left the page.
    return () => {
      picture.onload = null;
      picture.onerror = null;
      clearTimeout(retrying);
      element.removeEventListener('webglcontextrestored', restored);
      window.removeEventListener('keydown', keyPressed);
      window.removeEventListener('resize', show);
      stopFacing();
    };
  }, [shownUrl]);

  return (
    <FullView
      label={i18n.__('player_assignments_vr_enter')}
      message={fixed.lookAround}
      onClose={stopHandler}
      scene={<canvas ref={canvas} className="vrContainer" />}
    >
      {intro === undefined && (
        <div className="sceneHint">
          <Processing processing />
        </div>
      )}
      {intro && (
        <div className="sceneHint">
          {hasGyro ? (
            <img src="/images/360-degrees.svg" alt="" width="72" height="72" />
          ) : (
            <Icon name="move" size={56} />
          )}
          <span>{i18n.__(hasGyro ? 'player_assignments_vr_gyro_help' : 'player_assignments_vr_gyro_error')}</span>
        </div>
      )}
    </FullView>
  );
});
