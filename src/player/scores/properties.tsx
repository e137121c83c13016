import './properties.css';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { PropertyCopy } from '#model/content/properties.ts';
import { goTo } from '#ui/navigation.ts';
import { anyText } from '#ui/own-text.ts';
import { iconOf } from '#ui/property-icons.ts';
import { useShownName } from '#ui/use-shown-name.ts';
import { usePlay } from '../play/play.ts';
import { useTheme } from '../ui/theme.ts';
import { PropertyValue, textOfValue } from './property-value.tsx';
import { shownProperties } from './shown-properties.ts';
import { useRoom } from './use-room.ts';

/** Whether the strip has no room for the whole value. */
const isCut = (strip: HTMLElement | null): boolean => {
  const value = strip?.firstElementChild;
  return !!value && value.scrollWidth > value.clientWidth;
};

/**
 * One value. Its name shows for a moment when the value changes, and after a tap; a long text is read on the page with all
 * values.
 */
const Property = observer(({ property, openAll }: { property: PropertyCopy; openAll(): void }) => {
  const theme = useTheme();
  const strip = useRef<HTMLSpanElement>(null);
  const { value, propertyName } = property;
  const { isShown, show } = useShownName(value);
  const url = iconOf(property);
  const title = anyText(propertyName);
  return (
    <button
      type="button"
      className="property"
      aria-label={`${title} ${textOfValue(value)}`}
      onClick={() => (isCut(strip.current) ? openAll() : show())}
    >
      <span ref={strip} className="strip" style={themeProvider.propertyValue(theme)}>
        <PropertyValue value={value} />
        {isShown && <span className="title">{title}</span>}
      </span>
      <span className="circle" style={themeProvider.propertyIcon(theme)}>
        {url && <img src={url} alt="" />}
      </span>
    </button>
  );
});

/** The values that the team may see, in a column over the map, as far as that has room for them. */
export const Properties = observer(() => {
  const { group, team, theme } = usePlay();
  const room = useRoom();
  const properties = shownProperties(group, team);
  const openAll = () => goTo('play.properties_new', { _id: group._id });
  return (
    <div className="properties">
      {properties.slice(0, room).map(property => (
        <Property key={property._id} property={property} openAll={openAll} />
      ))}
      {properties.length > room && (
        <button type="button" className="property" aria-label={i18n.__('player_properties_all')} onClick={openAll}>
          <span className="circle" style={themeProvider.propertyIcon(theme)}>
            ...
          </span>
        </button>
      )}
    </div>
  );
});
