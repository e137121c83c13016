import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { anyText } from '#ui/own-text.ts';
import { usePlay } from '../play/play.ts';
import { Button } from '../ui/button.tsx';
import { useSettled } from '../ui/use-settled.ts';
import type { MapState } from './map-state.ts';
import { placeUserLatLngEvent } from './operations.ts';

/** Places the next trigger that the team may place: at its marker, or here when this phone can't draw that. */
export const PlacingButton = observer(({ state }: { state: MapState }) => {
  const { team, theme } = usePlay();
  const { isReady, isUndrawable, currentLocation, placeableLocationLatLng } = state;
  const place = isUndrawable ? currentLocation : placeableLocationLatLng;
  const [next] = team.placeableEvents ?? [];
  const isSettled = useSettled(next?.placementId ?? '');
  if (!next || !isReady || !currentLocation) return null;
  const put = () =>
    place && void placeUserLatLngEvent(team._id, next._id, next.placementId, place).catch(error => console.warn(error));
  return (
    <Button
      style={{ ...themeProvider.placeEventButton(theme), pointerEvents: isSettled ? undefined : 'none' }}
      onClick={put}
    >
      {i18n.__('player_map_place', { eventName: anyText(next.eventName) })}
    </Button>
  );
});
