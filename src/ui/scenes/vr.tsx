/*
 * Shows a button and, once it is pressed, the viewer in its place. The press also starts listening
 * for a movement of the phone, whose only effect is the choice of the help text in the viewer.
 */
import { useEffect, useRef, useState } from 'react';
import type { VrPicture } from '#model/content/media.ts';
import { EnterButton, type SceneProps } from './enter-button.tsx';
import { askForSensor } from './facing.ts';
import { VRViewer } from './vr-viewer.tsx';

/** A button that opens a picture of all directions. */
export default function VR({ vrObj, ...button }: SceneProps & { vrObj: VrPicture }) {
  const [started, setStarted] = useState(false);
  const [hasGyro, setHasGyro] = useState(false);
  // Held in a ref so that the cleanup at unmounting calls the latest function, not the one of the
  // first render.
  const stopListening = useRef(() => {});
  useEffect(() => () => stopListening.current(), []);

  /** The first movement that the phone tells shows whether it feels turns. */
  const testGyro = async () => {
    if (!(await askForSensor('DeviceMotionEvent'))) return;
    const moved = ({ rotationRate }: DeviceMotionEvent) => {
      const { alpha, beta, gamma } = rotationRate ?? {};
      if (alpha || beta || gamma) setHasGyro(true);
    };
    // The viewer can be closed and opened again, so a listener still waiting from before is
    // removed first.
    stopListening.current();
    window.addEventListener('devicemotion', moved, { once: true });
    stopListening.current = () => window.removeEventListener('devicemotion', moved);
  };
  const start = () => {
    setStarted(true);
    // The viewer is open already: a failing sensor costs only the fitting help.
    testGyro().catch(error => console.warn(error));
  };

  if (started) return <VRViewer vrUrl={vrObj.vrUrl} stopHandler={() => setStarted(false)} hasGyro={hasGyro} />;
  return <EnterButton {...button} otherwise="player_assignments_vr_enter" onClick={start} />;
}
