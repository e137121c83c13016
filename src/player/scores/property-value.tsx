import { observer } from 'mobx-react-lite';
import type { PropertyValue as Value } from '#model/content/properties.ts';
import { Icon } from '#ui/icon.tsx';

/** A value as a text, where there is room for nothing else. */
export const textOfValue = (value: Value | undefined): string =>
  typeof value === 'boolean' ? (value ? '✓' : '✗') : String(value ?? '');

/** A score or a text as it stands, a flag as a sign. */
export const PropertyValue = observer(({ value }: { value: Value | undefined }) => (
  <span className="propertyValue">
    {typeof value === 'boolean' ? <Icon name={value ? 'check' : 'close'} label={textOfValue(value)} /> : value}
  </span>
));
