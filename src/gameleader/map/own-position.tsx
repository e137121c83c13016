import { Button } from '@mantine/core';
import MapPin from 'lucide-react/icons/map-pin';
import RefreshCw from 'lucide-react/icons/refresh-cw';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { inColours } from '#core/colour-classes.ts';
import type { Position } from '#core/geometry.ts';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { isAccurateEnough } from '#ui/map/accuracy.ts';
import { MapMarker } from '#ui/map/map-marker.tsx';
import { sensorTrouble } from '#ui/sensor-trouble.ts';
import { useConsole } from '../console.ts';
import type { TrackMapState } from './track-map-state.ts';

/** Follows the game leader's own device, for as long as the map is open. Its position stays there. */
export function useOwnPosition(state: TrackMapState): void {
  useEffect(() => {
    return phone.watchPosition(
      ({ coords }) => {
        const { latitude: lat, longitude: lng } = coords;
        // Phones that don't know their place say 0.
        if (isAccurateEnough(coords) && lat && lng) state.locate({ lat, lng });
      },
      state.loseLocation,
      globals.LOCATION_FINDING_TIMEOUT,
    );
  }, [state]);
}

/** The markers of the game leader and of the centre, which can be put elsewhere. */
export const OwnMarkers = observer(({ state, start }: { state: TrackMapState; start: Position }) => {
  const { groupIconId, game } = useConsole().group;
  const { ownPosition, centerLatLng } = state;
  const hasIcon = groupIconId || game.gameIconId || game.genericProperties.gameTypeIconId;
  return (
    <>
      {ownPosition && (
        <MapMarker at={ownPosition}>
          <img src="/images/position.png" alt="" width="22" height="22" />
        </MapMarker>
      )}
      {hasIcon && centerLatLng !== start && (
        <MapMarker at={centerLatLng} onDrop={state.moveCentre}>
          <img src="/images/target.png" alt="" width="40" height="40" draggable={false} />
        </MapMarker>
      )}
    </>
  );
});

/** Tells why the map can't follow the game leader. */
export const PositionError = observer(() => {
  const { theme } = useConsole();
  return (
    <div className={`position-error ${inColours(theme, 'alertWarning', 'textAlert')}`} role="alert">
      <MapPin size={22} aria-hidden />
      {sensorTrouble('player_map_position_error')}
      <Button
        className={inColours(theme, 'buttonPrimary', 'textButtonPrimary')}
        aria-label={i18n.__('page_retry_linktext')}
        onClick={() => location.reload()}
      >
        <RefreshCw size={20} aria-hidden />
      </Button>
    </div>
  );
});
