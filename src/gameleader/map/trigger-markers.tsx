import EyeOff from 'lucide-react/icons/eye-off';
import Move from 'lucide-react/icons/move';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import type { Position } from '#core/geometry.ts';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { radiusOf } from '#model/content/trigger-radius.ts';
import { Icons } from '#model/office/icons.ts';
import { moveLocation } from '#model/play/map-operations.ts';
import { isSame } from '#platform/shared/changes.ts';
import { connectionError } from '#ui/connection-error.tsx';
import { EachIfDrawable } from '#ui/if-drawable.tsx';
import { MapCircles } from '#ui/map/map-circles.tsx';
import { MapMarker } from '#ui/map/map-marker.tsx';
import { anyText } from '#ui/own-text.ts';
import { useLasting } from '#ui/use-lasting.ts';
import { useConsole } from '../console.ts';
import { askFirst } from '../ui/ask-first.ts';
import { type PlacedEvent, standingOf } from './map-records.ts';
import type { TrackMapState } from './track-map-state.ts';

interface TriggerMarkersProps {
  state: TrackMapState;
  events: readonly PlacedEvent[];
  /** The team whose triggers they are; without one, they are the group's. */
  teamId?: string;
  /** Teams are under way: what moves for all of them asks first. */
  isPlayed: boolean;
}

const plain = { isShown: true, isActive: true, isVisible: true };

const TriggerMarker = observer(
  ({ state, event, teamId, isPlayed }: Omit<TriggerMarkersProps, 'events'> & { event: PlacedEvent }) => {
    const { groupId } = useConsole();
    // The place of a dropped marker, until the server has moved the trigger or refused that.
    const [dropped, setDropped] = useState<Position>();
    const icon = Icons.live.findOne(event.eventIconId);
    if (!icon?.url) return null;
    const { isActive, isVisible } = teamId ? standingOf(event) : plain;
    // Without a connection the place would wait in the page alone, and go with it.
    const canMove = state.moveMarkers && !connectionError();
    const size = event.eventIconSize || globals.IMG_SIZE_MAX;

    async function drop(at: Position): Promise<void> {
      setDropped(at);
      const question = i18n.markup('gameleader_map_move_confirm_description', { trigger: anyText(event.eventName) });
      const isMeant = !!teamId || !isPlayed || (await askFirst(question, i18n.__('gameleader_yes')));
      if (isMeant) await moveLocation(groupId, teamId, event._id, at).catch(error => console.warn(error));
      setDropped(now => (now === at ? undefined : now));
    }

    return (
      <MapMarker
        at={dropped ?? event.latlng}
        label={anyText(event.eventName)}
        className={`tracked-trigger ${isActive ? '' : 'inactive'} ${isVisible ? '' : 'invisible'}`}
        onDrop={canMove ? at => void drop(at) : undefined}
        onPress={teamId ? () => state.selectEvent(event) : undefined}
      >
        <img src={icon.url} alt="" draggable={false} style={{ width: size, height: size }} />
        {!isVisible && <EyeOff size={18} aria-hidden />}
        {isVisible && canMove && <Move size={18} aria-hidden />}
      </MapMarker>
    );
  },
);

/** The triggers on the map with their areas: plain for the group, in their present state for one team. */
export const TriggerMarkers = observer(({ state, events, ...more }: TriggerMarkersProps) => {
  const shown = events.filter(event => !more.teamId || standingOf(event).isShown);
  const areas = useLasting(
    shown.map(event => ({ id: event._id, latlng: event.latlng, radius: radiusOf(event) })),
    isSame,
  );
  return (
    <EachIfDrawable>
      <MapCircles circles={areas} colour="#000" opacity={0.1} />
      {shown.map(event => (
        <TriggerMarker key={`${more.teamId} ${event._id}`} state={state} event={event} {...more} />
      ))}
    </EachIfDrawable>
  );
});
