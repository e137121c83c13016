/*
 * Shows a button that, when pressed, looks for the cameras and then gives way to the viewer, which
 * lays the picture over the printed one. When the search fails, the button stays, with an alert
 * below it that the next press takes away. In test mode the steps to follow stand above the
 * button, and a way to end the test below it if a closeHandler was given.
 */
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import type { ArOverlay } from '#model/content/media.ts';
import { sensorTrouble } from '../sensor-trouble.ts';
import { type Cameras, findCameras } from './cameras.ts';
import { EnterButton, type SceneProps } from './enter-button.tsx';
import { ImageTargetViewer } from './image-target-viewer.tsx';
import { Processing } from './processing.tsx';
import { CloseTest, TestSteps } from './test-mode.tsx';

interface ImageTargetARProps extends SceneProps {
  arObj: ArOverlay & { mindFileUrl: string };
  /** Tries the tracker out, with instructions. */
  testMode?: boolean;
  /** Ends the test. */
  closeHandler?(): void;
}

/** A button that opens the camera and lays a picture over a printed one. */
export default observer(function ImageTargetAR({
  arObj,
  testMode = false,
  closeHandler,
  ...button
}: ImageTargetARProps) {
  const [started, setStarted] = useState(false);
  const [processing, setProcessing] = useState(false);
  const [cameras, setCameras] = useState<Cameras>();
  const [isRefused, setRefused] = useState(false);

  const start = async () => {
    setRefused(false);
    // The cameras found before stay in the state while the viewer is closed, so a second press
    // opens it without another search.
    if (cameras) return setStarted(true);
    setProcessing(true);
    try {
      setCameras(await findCameras());
      setStarted(true);
    } catch (error) {
      console.warn(error);
      setRefused(true);
    }
    // Reached after a failure too, because the catch throws nothing on: otherwise the note about
    // loading would stay beside the alert.
    setProcessing(false);
  };

  if (started && cameras) {
    const { mindFileUrl, augmentationUrl } = arObj;
    return <ImageTargetViewer {...{ mindFileUrl, augmentationUrl, cameras }} stopHandler={() => setStarted(false)} />;
  }
  return (
    <>
      {testMode && (
        <TestSteps
          tracker={arObj.arItemName}
          steps={[fixed.enterArBelow, fixed.scanTrackingImage, fixed.overlayOnImage]}
        />
      )}
      <EnterButton {...button} otherwise="player_assignments_ar_enter" onClick={start} />
      {testMode && closeHandler && <CloseTest theme={button.theme} onClick={closeHandler} />}
      <Processing processing={processing} />
      {isRefused && <p role="alert">{sensorTrouble('player_assignments_ar_no_camera')}</p>}
    </>
  );
});
