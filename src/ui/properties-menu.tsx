import './properties-menu.css';
import { observer } from 'mobx-react-lite';
import { applyText, inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { ThemeFields } from '#core/theme.ts';
import { stringToBoolean } from '#core/values.ts';
import type { PropertyCopy } from '#model/content/properties.ts';
import { Icon } from './icon.tsx';
import { currentPage, goTo } from './navigation.ts';
import { anyText } from './own-text.ts';
import { iconOf, type PropertyWithIcon } from './property-icons.ts';
import { useShownName } from './use-shown-name.ts';

type ShownProperty = Pick<PropertyCopy, '_id' | 'propertyName' | 'propertyType' | 'value'> & PropertyWithIcon;

type Colours = Partial<ThemeFields>;

const Value = observer(({ type, value, theme }: { type: string; value: string; theme: Colours }) => {
  if (type !== 'boolean') return <i>{value}</i>;
  const isTrue = stringToBoolean(value);
  return (
    <span className={applyText(isTrue ? theme.alertSuccess : theme.alertError)}>
      <Icon name={isTrue ? 'check' : 'close'} label={value} />
    </span>
  );
});

/** A property's picture and value. Its name shows for a moment when the value changes, and after a tap. */
const PropertyView = observer(({ property, theme }: { property: ShownProperty; theme: Colours }) => {
  const { propertyName, propertyType } = property;
  const name = anyText(propertyName);
  const value = String(property.value ?? '');
  const { isShown, show } = useShownName(value);
  const icon = iconOf(property);
  return (
    <li>
      <span
        className={`label ${isShown ? 'active' : ''} ${inColours(theme, 'propertiesBackground', 'textProperties')}`}
      >
        {isShown && <b>{name}</b>}
        <Value type={propertyType} value={value} theme={theme} />
      </span>
      <button type="button" aria-label={name} onClick={show}>
        {icon && <img src={icon} alt="" />}
      </button>
    </li>
  );
});

interface PropertiesMenuProps {
  properties: readonly ShownProperty[];
  theme: Colours;
  /** The number of values that show; further ones stand behind "...". */
  maxCount?: number;
  hide?: boolean;
  demo?: boolean;
}

/** The scores of a team at the edge of the older player interface. */
export const PropertiesMenu = observer(({ properties, theme, maxCount, hide, demo }: PropertiesMenuProps) => {
  if (hide || !properties.length) return null;
  const shown = properties.slice(0, maxCount || undefined);
  return (
    <ul className={`propertiesMenu ${theme.propertiesBackground ?? ''}`}>
      {shown.map(property => (
        <PropertyView key={property._id} property={property} theme={theme} />
      ))}
      {shown.length < properties.length && (
        <li>
          <button
            type="button"
            className={`more ${inColours(theme, 'propertiesBackground', 'textProperties')}`}
            aria-label={i18n.__('player_properties_all')}
            onClick={() => demo || goTo('play.properties', { _id: currentPage().params._id ?? '' })}
          >
            ...
          </button>
        </li>
      )}
    </ul>
  );
});
