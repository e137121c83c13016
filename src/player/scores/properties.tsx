import './properties.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { goTo } from '#core/navigation.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { PropertyCopy } from '#model/content/properties.ts';
import { iconOf } from '#ui/property-icons.ts';
import { usePlay } from '../play/play.ts';
import { useTheme } from '../ui/theme.ts';
import { PropertyValue, textOfValue } from './property-value.tsx';
import { bubblesThatFit, shownProperties } from './shown-properties.ts';

const millisecondsOfName = 3000;

/** One value. Its name shows for a moment when the value changes, and after a tap. */
const Property = observer(({ property }: { property: PropertyCopy }) => {
  const theme = useTheme();
  const { value, propertyName } = property;
  const [shown, setShown] = useState(value);
  // Counts what has called for the name; 0 while it is hidden.
  const [calls, setCalls] = useState(0);
  if (shown !== value) {
    setShown(value);
    setCalls(calls + 1);
  }
  useEffect(() => {
    if (!calls) return;
    const hiding = setTimeout(() => setCalls(0), millisecondsOfName);
    return () => clearTimeout(hiding);
  }, [calls]);

  const url = iconOf(property);
  const title = propertyName[i18n.getLanguage() ?? ''];
  return (
    <button
      type="button"
      className="property"
      aria-label={`${title ?? ''} ${textOfValue(value)}`}
      onClick={() => setCalls(calls || 1)}
    >
      <span className="strip" style={themeProvider.propertyValue(theme)}>
        <PropertyValue value={value} />
        {calls > 0 && <span className="title">{title}</span>}
      </span>
      <span className="circle" style={themeProvider.propertyIcon(theme)}>
        {url && <img src={url} alt="" />}
      </span>
    </button>
  );
});

function followHeight(changed: () => void) {
  window.addEventListener('resize', changed);
  return () => window.removeEventListener('resize', changed);
}

/** What the game keeps for the team to see, in a column over the map, as far as that has room for it. */
export const Properties = observer(() => {
  const { group, team, theme } = usePlay();
  const room = bubblesThatFit(useSyncExternalStore(followHeight, () => window.innerHeight));
  const properties = shownProperties(group, team);
  return (
    <div className="properties">
      {properties.slice(0, room).map(property => (
        <Property key={property._id} property={property} />
      ))}
      {properties.length > room && (
        <button
          type="button"
          className="property"
          aria-label={i18n.__('player_properties_all')}
          onClick={() => goTo('play.properties_new', { _id: group._id })}
        >
          <span className="circle" style={themeProvider.propertyIcon(theme)}>
            ...
          </span>
        </button>
      )}
    </div>
  );
});
