/*
 * Renders the map of the older interface with its buttons, notices and compass page. `GameMap`
 * derives the settings from the play, gets one `MapState` and hands it to the parts, which read it
 * as observers and change it through its methods. What lies over the map depends on whether the
 * page is hidden, whether the map is ready and whether a position is lacking.
 */
import '../map/game-map.css';
import './game-map.css';
import { observer } from 'mobx-react-lite';
import type { Ref } from 'react';
import { applyStroke, applyText, inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { Icon } from '#ui/icon.tsx';
import { Loading } from '#ui/loading.tsx';
import { sensorTrouble } from '#ui/sensor-trouble.ts';
import type { OlderTheme } from '../game-theme.ts';
import { compassTargetsOf } from '../map/compass.ts';
import { CompassButton, CompassPage } from '../map/compass-page.tsx';
import { isHopeless, lacksPosition, useStepAside } from '../map/map-notice.tsx';
import { MapOverlay, ReplacementImage } from '../map/map-pictures.tsx';
import { mapSettingsOf } from '../map/map-settings.ts';
import type { MapState } from '../map/map-state.ts';
import { MbMap } from '../map/mb-map.tsx';
import { PlacingButton } from '../map/placing-button.tsx';
import { NorthButton } from '../map/position-buttons.tsx';
import { useMapState } from '../map/use-map-state.ts';
import { usePlay } from '../play/play.ts';

interface PartProps {
  state: MapState;
  theme: OlderTheme;
}

/** The notice on the map while it loads, or while the position is sought. */
const PositionLoadingIndicator = observer(({ state, theme }: PartProps) => {
  // The hook has to stand on the left of `||`. Behind the error it would be skipped as soon as
  // that is set, and React needs the same hooks at each render.
  const isAside = useStepAside() || state.locationFindingError;
  // Until the map is ready the caption speaks of loading, even if the position is lacking as well.
  const caption = state.isReady ? i18n.__('player_map_position_finding') : `${i18n.__('loading')} ...`;
  return (
    <div className={`positionLoading ${isAside ? 'aside' : ''} ${theme.background}`}>
      <Loading
        size={isAside ? 'small' : 'large'}
        color={applyStroke(theme.buttonSecondary)}
        caption={caption}
        captionColor={applyText(theme.text)}
      />
    </div>
  );
});

/** The banner that says that the position can't be found. A tap puts it away for good. */
const LocationFindingError = observer(({ state, theme }: PartProps) => (
  <div className="positionBanner" style={themeProvider.alertWarning(usePlay().theme)} role="alert">
    <button type="button" onClick={state.dismissLocationError}>
      <Icon name="marker" size={28} />
      {sensorTrouble('player_map_position_error')}
      <Icon name="close" size={24} label={i18n.__('close')} />
    </button>
    <button
      type="button"
      className={`roundItem ${inColours(theme, 'buttonPrimary', 'textButtonPrimary')}`}
      onClick={() => location.reload()}
    >
      <Icon name="refresh" size={24} label={i18n.__('page_retry_linktext')} />
    </button>
  </div>
));

/** The button that says whether the map follows the team, and changes that. */
const PositionTrackingButton = observer(({ state, theme }: PartProps) => {
  // The two methods are passed to `onClick` without their object, so they have to be bound to the
  // state in `MapState`; a method that relies on its caller for `this` would break here.
  const { isAfar, isAtTeam, lookAround, tapPositionButton } = state;
  // The colour follows `isAtTeam` alone, but the tap also heeds `isAfar`. When both are true the
  // button looks active, yet a tap calls `tapPositionButton`; `lookAround` is called when the map
  // is at the team and not afar.
  const sign = isAtTeam ? 'textPositionTrackingActive' : 'textPositionTracking';
  return (
    <button
      type="button"
      className={`roundItem ${inColours(theme, 'positionTrackingBackground', sign)}`}
      aria-pressed={isAtTeam}
      onClick={isAtTeam && !isAfar ? lookAround : tapPositionButton}
    >
      <Icon name="target" size={26} label={i18n.__('player_map_center')} />
    </button>
  );
});

interface GameMapProps {
  /**
   * Filled by `useMapState`; owners of the ref are typed to see no more of the state than this
   * method.
   */
  ref: Ref<Pick<MapState, 'openEventCompass'>>;
  theme: OlderTheme;
  /** The player looks at another page: nothing is followed meanwhile. */
  hide: boolean;
}

/** The players' map with the controls and notices of the older interface. */
export const GameMap = observer(({ ref, theme, hide }: GameMapProps) => {
  const play = usePlay();
  const settings = mapSettingsOf(play);
  const { playerMode, testMode, defaultOverlay } = settings;
  // Comes before the early return, because its hooks must also run when a picture replaces the
  // map.
  const state = useMapState(ref, testMode);
  // Outside the player mode a default overlay replaces the map together with its controls. Without
  // such a picture the map is rendered in either mode.
  if (defaultOverlay && !playerMode) return <ReplacementImage image={defaultOverlay} />;

  const { isReady, locationFindingError, hideGeolocationError, testDragging } = state;
  // Once the map is ready, both notices about the position need `isLost`. An error that is still
  // set shows nothing after the position has stopped lacking.
  const isLost = lacksPosition(state, settings);
  // An empty list takes away the compass button and the compass page alike, even while
  // `compassPageOpen` is true.
  const targets = compassTargetsOf(play.team);
  // The map stays mounted while hidden and is just told of it, whereas everything laid over it is
  // removed. What has to survive a look at another page therefore belongs in `MapState` and not in
  // those parts.
  return (
    <>
      <MbMap state={state} settings={settings} hide={hide} demo={false} />
      {!hide && (
        <>
          <MapOverlay />
          {(!isReady || (isLost && !isHopeless(state))) && <PositionLoadingIndicator state={state} theme={theme} />}
          {isLost && locationFindingError && !hideGeolocationError && (
            <LocationFindingError state={state} theme={theme} />
          )}
          <div className={`olderControls ${theme.menuStyle === '2' ? '' : 'extra-bottom'}`}>
            {targets.length > 0 && <CompassButton state={state} targets={targets} />}
            <NorthButton state={state} />
            <PositionTrackingButton state={state} theme={theme} />
          </div>
          {targets.length > 0 && state.compassPageOpen && <CompassPage state={state} targets={targets} />}
          <div className="olderMessages">
            {testDragging && (
              <button
                type="button"
                className={`testDragging ${inColours(theme, 'background', 'text')}`}
                onClick={state.endTestDragging}
              >
                {i18n.__('player_map_testing_drag_off')}
              </button>
            )}
            <PlacingButton state={state} />
          </div>
        </>
      )}
    </>
  );
});
