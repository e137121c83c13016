/*
 * Puts together the play screen's map, its buttons, the compass and the notices. Settings are
 * derived from the play, while one MapState is handed to the parts, so a button such as the
 * compass one changes what another part shows. A default overlay can stand in for the live map,
 * and then the controls that need a map go too.
 */
import './game-map.css';
import { observer } from 'mobx-react-lite';
import type { Ref } from 'react';
import { usePlay } from '../play/play.ts';
import { compassTargetsOf } from './compass.ts';
import { CompassButton, CompassPage } from './compass-page.tsx';
import { MapNotice } from './map-notice.tsx';
import { MapOverlay, ReplacementImage } from './map-pictures.tsx';
import { mapSettingsOf } from './map-settings.ts';
import type { MapState } from './map-state.ts';
import { MbMap } from './mb-map.tsx';
import { PlacingButton } from './placing-button.tsx';
import { NorthButton, PositionButton, TestDraggingButton } from './position-buttons.tsx';
import { useMapState } from './use-map-state.ts';

interface GameMapProps {
  /**
   * The parent gets hold of openEventCompass only, not of the whole map state.
   */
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
  const state = useMapState(ref, testMode);

  // The picture replaces the map only outside playerMode; with playerMode on, the map is drawn
  // even if there is a default overlay.
  const isReplaced = !!defaultOverlay && !playerMode;
  // The empty list takes away the compass button and its page together, and otherwise keeps the
  // promise that CompassProps has at least one target.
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
