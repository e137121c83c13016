import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { radiusOf } from '#model/content/trigger-radius.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import { Groups } from '#model/places/groups.ts';
import { clientState } from '#platform/client/page.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { GpxRoute } from '#ui/map/gpx-route.tsx';
import { gameEditModeForGroup } from '../actions/editing-level.ts';
import { activeEvent } from '../gametype/editor-state.ts';
import { AdminMap, type MarkerEntry } from '../map/admin-map.tsx';
import { IconMarker } from '../map/icon-marker.tsx';
import { MapPopup } from '../map/map-popup.tsx';
import { editedGame } from './edited-game.ts';
import { EventPopup } from './trigger-popup.tsx';

function entryOf(trigger: TriggerCopy): MarkerEntry[] {
  const { _id: id, eventType, latlng, genericProperties } = trigger;
  if (eventType !== 'latlng' || !latlng) return [];
  return [
    {
      id,
      latlng,
      iconId: genericProperties.eventIconId,
      iconSize: genericProperties.eventIconSize,
      radius: radiusOf(trigger),
      caption: fieldTranslateByPriority(trigger, 'eventName'),
    },
  ];
}

/** The game that is edited on the map: its triggers, its centre and its route. */
export const GameMap = observer(({ openActions }: { openActions(): void }) => {
  const game = editedGame();
  const group = Groups.live.findOne(clientState.get(gameEditModeForGroup));
  const center = game?.gameCenterLatLng;
  const route = (group?.groupGPX ?? game?.gameGPX)?.url;
  const caption = i18n.__('admin_rollout_center');
  return (
    <AdminMap
      start={center}
      markers={game?.events?.flatMap(entryOf) ?? []}
      onOpen={({ id }) => clientState.set(activeEvent, id)}
      popup={({ id }, close) => {
        const trigger = editedGame()?.events?.find(({ _id }) => _id === id);
        return trigger && <EventPopup trigger={trigger} close={close} openActions={openActions} />;
      }}
    >
      {route && <GpxRoute name="route" address={route} colour="#FF0000" />}
      {center && (
        <IconMarker
          key={[center.lat, center.lng].join()}
          at={center}
          iconId={game.gameIconId || game.genericProperties.gameTypeIconId}
          label={caption}
          popup={close => <MapPopup title={caption} close={close} />}
        />
      )}
    </AdminMap>
  );
});
