import { observer } from 'mobx-react-lite';
import type { Position } from '#core/geometry.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { placeRandomEvents } from '#model/play/map-operations.ts';
import { showNotice } from '#ui/notices.ts';
import { useConsole } from '../console.ts';
import { askFirst } from '../ui/ask-first.ts';
import { MapPanel } from './map-panel.tsx';
import type { SelectedTeam } from './trigger-details.tsx';

interface RandomResetProps {
  /** The chosen team; empty for the whole group. */
  selectedTeam: Partial<SelectedTeam>;
  /** The centre around which the random places of the whole group lie; those of one team lie around that team. */
  centerLatLng: Position;
  firstPlacement: boolean;
  /** Teams have their places already: each gets them around its first position. */
  hasOwnPlaces: boolean;
}

/** The button that puts triggers at random places, or at new ones. */
export const RandomReset = observer(
  ({ selectedTeam, centerLatLng, firstPlacement, hasOwnPlaces }: RandomResetProps) => {
    const { groupId } = useConsole();
    const action = i18n.__(firstPlacement ? 'gameleader_random_place_button' : 'gameleader_random_replace_button');

    async function place(): Promise<void> {
      const team = selectedTeam.name || i18n.__('gameleader_messages_recipient_all_teams');
      const question =
        firstPlacement && !hasOwnPlaces
          ? i18n.markup('gameleader_random_place_confirm_description', { team })
          : i18n.markup('gameleader_random_replace_confirm_description', { team });
      if (!(await askFirst(question, action))) return;
      const { lat: latitude, lng: longitude } = centerLatLng;
      const placed = selectedTeam.id
        ? placeRandomEvents(selectedTeam.id, null, true, 'team')
        : placeRandomEvents(groupId, { coords: { latitude, longitude } }, true, 'group');
      await placed.then(
        () => showNotice({ kind: 'success', message: i18n.__('gameleader_random_replace_success'), options: {} }),
        () => showNotice({ kind: 'error', message: i18n.__('gameleader_random_replace_error'), options: {} }),
      );
    }

    return (
      <MapPanel
        buttons={
          <button type="button" className="pill action" onClick={() => void place()}>
            {action}
          </button>
        }
      >
        {i18n.__('gameleader_random_replace_description')}
      </MapPanel>
    );
  },
);
