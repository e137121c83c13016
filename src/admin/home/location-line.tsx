import { UnstyledButton } from '@mantine/core';
import Archive from 'lucide-react/icons/archive';
import MapPin from 'lucide-react/icons/map-pin';
import Pencil from 'lucide-react/icons/pencil';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import type { Location } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { goTo } from '#ui/navigation.ts';
import { currentPos } from '../map/current-pos.ts';

/** A Location in the list: its name moves the map there, its button opens it. */
export const LocationLine = observer(({ location }: { location: Location }) => {
  const { _id, gameCenterLatLng, archived } = location;
  const name = fieldTranslateByPriority(location, 'gameName');
  const show = () => clientState.set(currentPos, gameCenterLatLng);
  const open = () => goTo('game.rollout.edit', { _id });
  return (
    <li>
      <UnstyledButton className="location-name" onClick={show} onDoubleClick={open}>
        <MapPin size={16} aria-hidden /> {name}
      </UnstyledButton>
      <SignButton
        label={`${i18n.__('admin_location_overview_edit')}: ${name}`}
        sign={archived ? Archive : Pencil}
        opacity={archived ? 0.5 : 1}
        onClick={open}
      />
    </li>
  );
});
