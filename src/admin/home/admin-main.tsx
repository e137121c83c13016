import './admin-main.css';
import { Button, Checkbox, Select } from '@mantine/core';
import Plus from 'lucide-react/icons/plus';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { Lines } from '#admin/ui/lines.tsx';
import { MapPage } from '#admin/ui/map-page.tsx';
import { Section } from '#admin/ui/section.tsx';
import { sortedByText } from '#admin/ui/sorted-by-text.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { pathTo } from '#core/navigation.ts';
import { Games } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang, gameTypeFilter } from '#ui/client-state.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { isRoot } from '#ui/rights.ts';
import { LocationsMap } from '../map/locations-map.tsx';
import { TargetLine } from '../map/target-line.tsx';
import { filterOptions, isListed } from './location-filter.ts';
import { LocationLine } from './location-line.tsx';

/** Every Location of the customer that is being looked at, or those of one game type. */
export default observer(function AdminMain() {
  const [withArchived, setWithArchived] = useState(false);
  const options = filterOptions();
  const filter = clientState.get(gameTypeFilter);
  const first = options.some(({ value }) => value === filter) ? undefined : options[0]?.value;

  useEffect(() => clientState.set(editingLang, 'nl'), []);
  useEffect(() => {
    // Nothing was chosen yet, or the game type went with another customer.
    if (first) clientState.set(gameTypeFilter, first);
  }, [first]);

  const locations = Games.live.find().filter(location => isListed(location, filter, withArchived));
  return (
    <MapPage map={<LocationsMap />}>
      <Section
        level={1}
        title={i18n.__('admin_location_overview_caption')}
        actions={
          <Button component="a" href={pathTo('game.rollout.create')} leftSection={<Plus size={16} />}>
            {i18n.__('admin_location_overview_new')}
          </Button>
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
        <Lines>
          {sortedByText(locations, location => fieldTranslateByPriority(location, 'gameName')).map(location => (
            <LocationLine key={location._id} location={location} />
          ))}
        </Lines>
      </Section>
    </MapPage>
  );
});
