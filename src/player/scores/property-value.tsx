import type { PropertyValue as Value } from '#model/content/properties.ts';
import { Icon } from '#ui/icon.tsx';

/** A score or a text as it stands, a flag as a sign. */
export const PropertyValue = ({ value }: { value: Value | undefined }) => (
  <span className="propertyValue">
    {typeof value === 'boolean' ? <Icon name={value ? 'check' : 'close'} label={value ? '✓' : '✗'} /> : value}
  </span>
);
