import { Button } from '@mantine/core';
import Pencil from 'lucide-react/icons/pencil';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { pin } from '#model/office/icons.ts';
import { Games, type Location } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { gameTypeFilter } from '#ui/client-state.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { pathTo } from '#ui/navigation.ts';
import { AdminMap, type MarkerEntry } from './admin-map.tsx';
import { MapPopup } from './map-popup.tsx';

function entryOf(location: Location): MarkerEntry[] {
  const { _id: id, gameCenterLatLng: latlng, gameIconId, genericProperties } = location;
  if (!latlng) return [];
  const iconId = gameIconId || genericProperties.gameTypeIconId;
  return [{ id, latlng, iconId, otherwise: pin.url, caption: fieldTranslateByPriority(location, 'gameName') }];
}

/** The map with every Location, or with those of the chosen game type. */
export const LocationsMap = observer(() => {
  const gameTypeId = clientState.get(gameTypeFilter);
  const locations = Games.live.find(gameTypeId && gameTypeId !== 'all' ? { gameTypeId } : {});
  return (
    <AdminMap
      markers={locations.flatMap(entryOf)}
      popup={({ id, caption }, close) => (
        <MapPopup title={caption} close={close}>
          <Button
            component="a"
            href={pathTo('game.rollout.edit', { _id: id })}
            size="xs"
            leftSection={<Pencil size={16} aria-hidden />}
          >
            {i18n.__('admin_gametype_caption_edit')}
          </Button>
        </MapPopup>
      )}
    />
  );
});
