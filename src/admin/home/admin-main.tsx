import { Quiet } from '#admin/ui/quiet.tsx';
import './admin-main.css';
import { Checkbox, Select } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { AddButton } from '#admin/ui/add-button.tsx';
import { Lines } from '#admin/ui/lines.tsx';
import { MapPage } from '#admin/ui/map-page.tsx';
import { Section } from '#admin/ui/section.tsx';
import { sortedByText } from '#admin/ui/sorted-by-text.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { GameTypes } from '#model/content/game-types.ts';
import { Games, type Location } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { dataLoaded, editingLang, gameTypeFilter } from '#ui/client-state.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { LongList } from '#ui/long-list.tsx';
import { pathTo } from '#ui/navigation.ts';
import { isRoot } from '#ui/rights.ts';
import { LocationsMap } from '../map/locations-map.tsx';
import { TargetLine } from '../map/target-line.tsx';
import { filterOptions, isListed } from './location-filter.ts';
import { LocationLine } from './location-line.tsx';

const nameOf = (location: Location) => fieldTranslateByPriority(location, 'gameName');

/** The text for an empty list: a filter may hide Locations. */
function whyNone(filter: string | undefined): string {
  if (!GameTypes.live.find().length) return i18n.__('admin_location_overview_no_types');
  const hasArchived = isRoot() && Games.live.find().some(location => isListed(location, filter, true));
  if (hasArchived) return i18n.__('admin_location_overview_all_archived');
  const type = fieldTranslateByPriority(GameTypes.live.findOne(filter), 'gameTypeName');
  return type ? i18n.__('admin_location_overview_none_of_type', { type }) : i18n.__('admin_location_overview_none');
}

/** Every Location of the customer that is being looked at, or those of one game type. */
export default observer(function AdminMain() {
  const [withArchived, setWithArchived] = useState(false);
  const options = filterOptions();
  const filter = clientState.get(gameTypeFilter);
  const first = options.some(({ value }) => value === filter) ? undefined : options[0]?.value;

  useEffect(() => void clientState.set(editingLang, 'nl'), []);
  useEffect(() => {
    // Nothing was chosen yet, or the game type went with another customer.
    if (first) clientState.set(gameTypeFilter, first);
  }, [first]);

  const locations = Games.live.find().filter(location => isListed(location, filter, withArchived));
  const hasTypes = GameTypes.live.find().length > 0;
  return (
    <MapPage map={<LocationsMap />}>
      <Section
        level={1}
        title={i18n.__('admin_location_overview_caption')}
        actions={
          hasTypes ? (
            <AddButton href={pathTo('game.rollout.create')}>{i18n.__('admin_location_overview_new')}</AddButton>
          ) : (
            <AddButton href={pathTo('gametype.create')}>{i18n.__('admin_nav_applications_new')}</AddButton>
          )
        }
      >
        <TargetLine />
        <Select
          label={i18n.__('admin_location_overview_filter_caption')}
          data={options}
          value={filter ?? null}
          searchable
          allowDeselect={false}
          onChange={chosen => clientState.set(gameTypeFilter, chosen ?? undefined)}
        />
        {isRoot() && (
          <Checkbox
            label={i18n.__('admin_location_overview_filter_showarchived')}
            checked={withArchived}
            onChange={({ currentTarget }) => setWithArchived(currentTarget.checked)}
          />
        )}
        {!locations.length && clientState.get(dataLoaded) && <Quiet>{whyNone(filter)}</Quiet>}
        <Lines>
          <LongList of="list" records={sortedByText(locations, nameOf)} rowHeight={45} textOf={nameOf}>
            {(location: Location) => <LocationLine location={location} />}
          </LongList>
        </Lines>
      </Section>
    </MapPage>
  );
});
