import House from 'lucide-react/icons/house';
import Locate from 'lucide-react/icons/locate';
import { observer } from 'mobx-react-lite';
import { applyText, inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { useConsole } from '../console.ts';
import type { TrackMapState } from './track-map-state.ts';

/** One button moves the map back to the centre, the other makes it follow the game leader's own position. */
export const MapButtons = observer(({ state }: { state: TrackMapState }) => {
  const { theme } = useConsole();
  const { follows } = state;
  const isTracking = follows === 'own position';
  const sign = applyText(isTracking ? theme.textPositionTrackingActive : theme.textPositionTracking);
  return (
    <div className="map-buttons">
      {follows !== 'centre' && (
        <button
          type="button"
          className={inColours(theme, 'positionTrackingBackground', 'textPositionTrackingActive')}
          aria-label={i18n.__('gameleader_map_center')}
          onClick={state.followCentre}
        >
          <House size={24} aria-hidden />
        </button>
      )}
      <button
        type="button"
        className={`${theme.positionTrackingBackground} ${sign}`}
        aria-label={i18n.__('gameleader_map_own_position')}
        aria-pressed={isTracking}
        onClick={state.toggleOwnPosition}
      >
        <Locate size={24} aria-hidden />
      </button>
    </div>
  );
});
