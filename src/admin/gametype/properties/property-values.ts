import { i18n } from '#core/i18n/i18n.ts';
import type { Texts } from '#core/languages.ts';
import { matchesPattern } from '#core/patterns.ts';
import type { Property, PropertyType } from '#model/content/properties.ts';
import { textsIn } from '../editor-texts.ts';

/** What the form of a property holds, under the names of the record. */
export type PropertyValues = {
  propertyType: PropertyType;
  propertyName: Texts;
  propertyDescription: Texts;
  /** The starting value as it is typed or chosen, whatever the type. */
  propertyDefault: string;
  propertyAppliesTo: Property['propertyAppliesTo'];
  propertyDisplayUser: boolean;
  propertyAlert: boolean;
  propertyShowHighscore: boolean;
};

/** A new property is a score that players see. */
export const valuesOf = (property: Property | undefined): PropertyValues => ({
  propertyType: property?.propertyType ?? 'number',
  propertyName: property?.propertyName ?? {},
  propertyDescription: property?.propertyDescription ?? {},
  propertyDefault: String(property?.genericProperties.propertyDefault ?? ''),
  propertyAppliesTo: property?.propertyAppliesTo ?? 'player',
  propertyDisplayUser: property ? (property.propertyDisplayUser ?? false) : true,
  // Older properties don't say whether players are told of changes: they are.
  propertyAlert: property?.propertyAlert ?? true,
  propertyShowHighscore: property?.propertyShowHighscore ?? false,
});

/** Whether the property can rank teams: only teams have places, and only by values of their own. */
export const showHighscoreCondition = ({ propertyAppliesTo }: Pick<PropertyValues, 'propertyAppliesTo'>): boolean =>
  propertyAppliesTo === 'player';

/** The record that a save sends. */
export function recordOf(values: PropertyValues, languages: readonly string[], propertyIconId: string | undefined) {
  const { propertyName, propertyDescription, propertyDefault, propertyShowHighscore, ...others } = values;
  return {
    ...others,
    propertyName: textsIn(languages, propertyName),
    propertyDescription: textsIn(languages, propertyDescription),
    propertyShowHighscore: propertyShowHighscore && showHighscoreCondition(values),
    genericProperties: {
      // The list of yes and no begins with no.
      propertyDefault: values.propertyType === 'boolean' ? propertyDefault || 'false' : propertyDefault,
      ...(propertyIconId && { propertyIconId }),
    },
  };
}

/** The faults that keep the form from being saved, by field. */
export const errorsOf = ({ propertyName, propertyType, propertyDefault }: PropertyValues, language: string) => ({
  propertyName: !propertyName[language]?.trim() && i18n.__('admin_gametype_properties_name_error'),
  propertyDefault:
    propertyType === 'number' && !matchesPattern('integer', propertyDefault) && i18n.__('admin_error_numeric'),
});
