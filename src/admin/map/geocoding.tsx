import './geocoding.css';
import { Combobox, Text, TextInput, useCombobox } from '@mantine/core';
import { useDebouncedCallback } from '@mantine/hooks';
import MapPin from 'lucide-react/icons/map-pin';
import Search from 'lucide-react/icons/search';
import Target from 'lucide-react/icons/target';
import { observer } from 'mobx-react-lite';
import { type KeyboardEvent, useRef, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { clientState } from '#platform/client/page.ts';
import { currentPos } from './current-pos.ts';
import { type Found, findPlaces, type Place } from './place-search.ts';

const placesOf = (found: Found | undefined): readonly Place[] => {
  if (!found || 'failure' in found) return [];
  return 'places' in found ? found.places : [found.coordinates];
};

const Result = observer(({ found, place }: { found: Found | undefined; place: Place }) => {
  const isCoordinates = !!found && 'coordinates' in found;
  const Sign = isCoordinates ? Target : MapPin;
  return (
    <Combobox.Option value={place.id} id={place.id} className="geocoding-result">
      <Sign size={16} aria-hidden />
      <span>
        {isCoordinates && `${i18n.__('admin_geocoding_coordinate_found')} `}
        {place.name}
      </span>
    </Combobox.Option>
  );
});

/** Finds places by their names or coordinates, and moves the map to the one that is chosen. */
export const Geocoding = observer(() => {
  const [text, setText] = useState('');
  const [found, setFound] = useState<Found>();
  const latest = useRef('');
  /** The search for the text that was judged last: the Enter key may come before the pause in typing ends. */
  const judged = useRef<{ text: string; result: ReturnType<typeof findPlaces> }>(undefined);
  const list = useCombobox({ onDropdownClose: () => list.resetSelectedOption() });

  /** Shows what a text means, and gives it; nothing once another text stands there. */
  const judge = async (typed: string): Promise<Found | undefined> => {
    if (judged.current?.text !== typed) judged.current = { text: typed, result: findPlaces(typed) };
    const result = await judged.current.result;
    // The answer for an older text may come last.
    if (typed !== latest.current) return undefined;
    // The Enter key tries again: there may have been no line.
    if (result && 'failure' in result) judged.current = undefined;
    setFound(result);
    return result;
  };
  const search = useDebouncedCallback(judge, 500);
  const type = (typed: string) => {
    latest.current = typed;
    setText(typed);
    // An entry that was marked belongs to the text before.
    list.resetSelectedOption();
    list.openDropdown();
    void search(typed);
  };
  const places = placesOf(found);
  const choose = (place: Place | undefined) => {
    if (place) clientState.set(currentPos, place.target);
    list.closeDropdown();
  };

  const chooseOnly = async (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || list.getSelectedOptionIndex() >= 0) return;
    event.preventDefault();
    const [place, another] = placesOf(await judge(latest.current));
    if (place && !another) choose(place);
  };

  return (
    <div className={list.dropdownOpened ? 'geocoding active' : 'geocoding'}>
      <Combobox store={list} onOptionSubmit={id => choose(places.find(place => place.id === id))} shadow="md">
        <Combobox.Target withExpandedAttribute>
          <TextInput
            id="geocoding"
            autoComplete="off"
            aria-label={i18n.__('admin_geocoding_input_placeholder')}
            placeholder={i18n.__('admin_geocoding_input_placeholder')}
            leftSection={<Search size={16} aria-hidden />}
            value={text}
            onChange={({ currentTarget }) => type(currentTarget.value)}
            onKeyDown={chooseOnly}
            onFocus={() => list.openDropdown()}
            onClick={() => list.openDropdown()}
            onBlur={() => list.closeDropdown()}
          />
        </Combobox.Target>
        <Combobox.Dropdown>
          <Combobox.Options aria-live="polite">
            {places.map(place => (
              <Result key={place.id} found={found} place={place} />
            ))}
            {!places.length && (
              <Combobox.Empty>
                <Text fz="sm" c={found ? 'red' : 'dimmed'} role={found && 'alert'}>
                  {found && 'failure' in found ? found.failure : i18n.__('admin_geocoding_input_help_text')}
                </Text>
              </Combobox.Empty>
            )}
          </Combobox.Options>
        </Combobox.Dropdown>
      </Combobox>
    </div>
  );
});
