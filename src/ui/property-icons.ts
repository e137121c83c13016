import type { PropertyCopy } from '#model/content/properties.ts';
import { type Icon, Icons } from '#model/office/icons.ts';

export type PropertyWithIcon = Pick<PropertyCopy, 'genericProperties'> & {
  /** The preview of a theme brings its pictures along. */
  genericProperties: { propertyDemoIcon?: string };
};

/** The address of a property's picture; nothing without one. `passedIcons` take the place of those of the database. */
export function iconOf({ genericProperties }: PropertyWithIcon, passedIcons?: readonly Icon[]): string | undefined {
  const { propertyIconId, propertyDemoIcon } = genericProperties;
  const icon = passedIcons ? passedIcons.find(({ _id }) => _id === propertyIconId) : Icons.live.findOne(propertyIconId);
  return propertyDemoIcon || icon?.url || undefined;
}
