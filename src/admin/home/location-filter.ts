import { i18n } from '#core/i18n/i18n.ts';
import { GameTypes } from '#model/content/game-types.ts';
import type { Location } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { gameCount } from '#ui/client-state.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { sortedByText } from '../ui/sorted-by-text.ts';

/** More Locations than this are shown by game type alone. */
const mostAtOnce = 25;

function mayShowAll(): boolean {
  const count = clientState.get(gameCount)?.gameCount;
  return !!publicSettings().ADMIN_SHOW_ALL_LOCATIONS || (count !== undefined && count <= mostAtOnce);
}

/** The options of the filter: the first is taken where nothing has been chosen yet. */
export function filterOptions(): { value: string; label: string }[] {
  const types = GameTypes.live
    .find()
    .map(type => ({ value: type._id, label: fieldTranslateByPriority(type, 'gameTypeName') }));
  const all = { value: 'all', label: i18n.__('admin_location_overview_filter_showall') };
  const sorted = sortedByText(types, ({ label }) => label);
  if (mayShowAll()) return [all, ...sorted];
  // Locations outlive their game type: those without one are found among all alone.
  return clientState.get(gameCount)?.hasUntyped ? [...sorted, all] : sorted;
}

export const isListed = (
  { gameTypeId, archived }: Pick<Location, 'gameTypeId' | 'archived'>,
  filter: string | undefined,
  withArchived: boolean,
): boolean => (filter === 'all' || gameTypeId === filter) && (withArchived || !archived);
