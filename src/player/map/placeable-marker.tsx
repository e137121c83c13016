import './markers.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import { circlePolygon, type Position } from '#core/geometry.ts';
import { globals } from '#core/globals.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import { Icons, pin } from '#model/office/icons.ts';
import { Icon } from '#ui/icon.tsx';
import { MapMarker } from '#ui/map/map-marker.tsx';
import { anyText } from '#ui/own-text.ts';
import type { MapState } from './map-state.ts';

/** The place at which the marker begins, some 80 metres away: in sight, and not under the team's own marker. */
function southOf(place: Position): Position {
  const [lng, lat] = circlePolygon(place, 50, 48).LngLat[36] ?? [place.lng, place.lat];
  return { lat, lng };
}

/**
 * The marker of the next trigger that the team may place. One without an icon has a pin: nobody could place it otherwise,
 * nor any that comes after it. Give each trigger a marker of its own.
 */
export const PlaceableMarker = observer(({ trigger, state }: { trigger: TriggerCopy; state: MapState }) => {
  const { playsAt, placeableLocationLatLng: place } = state;
  const { eventIconId, eventIconSize } = trigger.genericProperties;
  const url = Icons.live.findOne(eventIconId)?.url ?? pin.url;
  const moves = useRef(0);

  useEffect(() => {
    // The position that is known when the marker comes may be an old one: the next one counts too.
    if (!playsAt || moves.current >= 2) return;
    moves.current++;
    state.offerPlace(southOf(playsAt));
  }, [playsAt, state]);

  if (!place) return null;
  const size = eventIconSize || globals.IMG_SIZE_MAX;
  const drop = (at: Position) => {
    moves.current = 2;
    state.offerPlace(at);
  };
  return (
    <MapMarker at={place} label={anyText(trigger.eventName)} className="placeableMarker" onDrop={drop}>
      <Icon name="move" size={24} />
      <img src={url} alt="" style={{ width: size, height: size }} />
    </MapMarker>
  );
});
