import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { Icon } from '#ui/icon.tsx';
import { lacksSensors, sensorTrouble } from '#ui/sensor-trouble.ts';
import { usePlay } from '../play/play.ts';
import { AppStoreLink } from '../ui/app-store-link.tsx';
import { Button } from '../ui/button.tsx';
import { Loader } from '../ui/loader.tsx';
import type { MapSettings } from './map-settings.ts';
import type { MapState } from './map-state.ts';

/** The notice that the position can't be found. A tap anywhere puts it away for good. */
const PositionError = observer(({ state }: { state: MapState }) => {
  const { theme } = usePlay();
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: nothing waits behind the notice, and its buttons have the keys.
    <div
      className="positionError"
      role="alert"
      style={themeProvider.spinner(theme)}
      onClick={state.dismissLocationError}
    >
      <Icon name="marker" size={40} />
      <p>{sensorTrouble(phone.isApp ? 'player_map_position_error' : 'player_map_position_error_short')}</p>
      <Button>{i18n.__('close')}</Button>
      {phone.isApp ? (
        <Button kind="secondary" icon="refresh" onClick={() => location.reload()}>
          {i18n.__('page_retry_linktext')}
        </Button>
      ) : (
        <AppStoreLink />
      )}
    </div>
  );
});

/** Whether a notice has shown for a while and steps aside: players without a position need the map. */
export function useStepAside(): boolean {
  const [isAside, setAside] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setAside(true), globals.LOCATION_FINDING_TIMEOUT);
    return () => clearTimeout(timer);
  }, []);
  return isAside;
}

/**
 * Whether players have to know that their position is missing. One that was there and only fails to come for a while is
 * none of their business, and who tests or plays at once does without.
 */
export const lacksPosition = (
  { currentLocation, isRefused }: MapState,
  { playerMode, isInstant, testMode }: MapSettings,
): boolean => playerMode && (!currentLocation || (isRefused && !isInstant && !testMode));

/** Whether no position will come on this page: whoever has read why needs no further word. */
export const isHopeless = ({ isRefused }: MapState): boolean => isRefused && lacksSensors();

/** The notice while the position is sought. */
const PositionWaiting = observer(({ hasFailed }: { hasFailed: boolean }) => {
  const { theme, userDevice } = usePlay();
  const isAside = useStepAside();
  const caption = i18n.__(userDevice.main ? 'player_map_position_finding' : 'player_map_position_finding_main_device');
  if (!isAside && !hasFailed) return <Loader caption={caption} />;
  return (
    <p className="mapWaiting" role="status" style={themeProvider.spinner(theme)}>
      {caption}
    </p>
  );
});

/** The notice on the map while it loads, or while the position is sought. */
export const MapNotice = observer(({ state, settings }: { state: MapState; settings: MapSettings }) => {
  const { isReady, locationFindingError, hideGeolocationError } = state;
  if (!isReady) return <Loader caption={i18n.__('player_map_loading')} />;
  if (!lacksPosition(state, settings) || (locationFindingError && settings.isInstant)) return null;
  if (locationFindingError && !hideGeolocationError) return <PositionError state={state} />;
  return isHopeless(state) ? null : <PositionWaiting hasFailed={!!locationFindingError} />;
});
