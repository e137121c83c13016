import './game-map.css';
import { observer } from 'mobx-react-lite';
import { type Ref, useEffect, useImperativeHandle, useState } from 'react';
import { usePlay } from '../play/play.ts';
import { compassTargetsOf } from './compass.ts';
import { CompassButton, CompassPage } from './compass-page.tsx';
import { MapNotice } from './map-notice.tsx';
import { MapOverlay, ReplacementImage } from './map-pictures.tsx';
import { mapSettingsOf } from './map-settings.ts';
import { MapState } from './map-state.ts';
import { MbMap } from './mb-map.tsx';
import { PlacingButton } from './placing-button.tsx';
import { NorthButton, PositionButton, TestDraggingButton } from './position-buttons.tsx';

interface GameMapProps {
  ref?: Ref<Pick<MapState, 'openEventCompass'>>;
  /** The play screen shows another page over the map: nothing is followed meanwhile. */
  hide?: boolean;
  /** The preview of a theme. */
  demo?: boolean;
}

/** The map of the play screen, with its controls and notices. */
export const GameMap = observer(({ ref, hide = false, demo = false }: GameMapProps) => {
  const play = usePlay();
  const settings = mapSettingsOf(play);
  const { playerMode, testMode, defaultOverlay } = settings;
  const [state] = useState(() => new MapState(play.theme));
  useImperativeHandle(ref, () => state, [state]);
  useEffect(() => {
    if (!testMode && state.testDragging) state.endTestDragging();
  }, [testMode, state]);

  const isReplaced = !!defaultOverlay && !playerMode;
  const targets = isReplaced ? [] : compassTargetsOf(play.team);
  return (
    <>
      {!isReplaced && play.team.events && <MbMap state={state} settings={settings} hide={hide} demo={demo} />}
      <div className="mapControls">
        {targets.length > 0 && <CompassButton state={state} targets={targets} />}
        {!hide && !isReplaced && (
          <>
            <NorthButton state={state} />
            <PositionButton state={state} />
          </>
        )}
      </div>
      {!hide && (
        <>
          {targets.length > 0 && state.compassPageOpen && <CompassPage state={state} targets={targets} />}
          {!isReplaced && <MapNotice state={state} settings={settings} />}
          <div className="mapMessages">
            {state.testDragging && <TestDraggingButton state={state} />}
            <PlacingButton state={state} />
          </div>
          <MapOverlay />
          {isReplaced && <ReplacementImage image={defaultOverlay} />}
        </>
      )}
    </>
  );
});
