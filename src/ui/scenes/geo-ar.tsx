import './geo.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import type { ArOverlay } from '#model/content/media.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { EnterButton, type SceneProps } from './enter-button.tsx';
import { askForSensor } from './facing.ts';
import { anywhere, type Place, placesAround } from './geo-places.ts';
import { GeoarViewer } from './geoar-viewer.tsx';
import { Processing } from './processing.tsx';
import { CloseTest, TestSteps } from './test-mode.tsx';

interface GeoARProps extends SceneProps {
  arObj: ArOverlay;
  /** The phone's last position; without it, the phone is asked. */
  lastKnown?: Place;
  testMode?: boolean;
  closeHandler?(): void;
}

/** Milliseconds that a player waits for the phone's position. */
const patience = 10_000;

/** The player's position when the scene began: the pictures stay where they are then. */
function useStart(lastKnown: Place | undefined): Place | undefined {
  const [start, setStart] = useState(lastKnown);
  useEffect(() => {
    if (start) return;
    return phone.watchPosition(
      ({ coords }) => setStart(coords),
      () => setStart(anywhere),
      patience,
    );
  }, [start]);
  return start;
}

/** The dialog that says that the phone keeps its direction to itself. */
const Denied = observer(({ theme, onClose }: { theme?: PlayerTheme; onClose(): void }) => {
  const dialog = useRef<HTMLDialogElement>(null);
  useEffect(() => void dialog.current?.showModal(), []);
  return (
    <dialog ref={dialog} className="compassDenied" aria-label={fixed.compassDenied} onClose={onClose}>
      <h2>{fixed.compassDenied}</h2>
      <p>{fixed.compassDeniedHelp}</p>
      <button
        type="button"
        className="primaryButton"
        style={theme ? themeProvider.primaryButton(theme) : undefined}
        onClick={() => dialog.current?.close()}
      >
        {i18n.__('close')}
      </button>
    </dialog>
  );
});

/** A button that opens the camera and shows a picture in the world around the player. */
export default observer(function GeoAR({ arObj, lastKnown, testMode = false, closeHandler, ...button }: GeoARProps) {
  const [started, setStarted] = useState(false);
  const [processing, setProcessing] = useState(false);
  const [noCompass, setNoCompass] = useState(true);
  const [isDenied, setDenied] = useState(false);
  const start = useStart(lastKnown);
  const [entities, setEntities] = useState<readonly Place[]>([]);
  useEffect(() => {
    if (start) setEntities(placesAround(start));
  }, [start]);

  const enter = async () => {
    setProcessing(true);
    phone.compass?.heading().then(
      () => setNoCompass(false),
      () => setNoCompass(true),
    );
    const isAllowed = await askForSensor('DeviceOrientationEvent').catch(() => false);
    setStarted(isAllowed);
    setDenied(!isAllowed);
    if (!isAllowed) setProcessing(false);
  };
  const stop = () => {
    setStarted(false);
    setProcessing(false);
  };

  const isShown = started && start && entities.length > 0;
  return (
    <>
      {testMode && <TestSteps tracker={arObj.arItemName} steps={[fixed.enterArBelow, fixed.overlayAround]} />}
      {!started && <EnterButton {...button} otherwise="player_assignments_ar_enter" onClick={enter} />}
      {!started && testMode && closeHandler && <CloseTest theme={button.theme} onClick={closeHandler} />}
      <Processing processing={processing && !isShown} />
      {isDenied && <Denied theme={button.theme} onClose={() => setDenied(false)} />}
      {isShown && (
        <GeoarViewer
          src={arObj.augmentationUrl}
          entities={entities}
          start={start}
          noCompass={noCompass}
          stopHandler={stop}
        />
      )}
    </>
  );
});
