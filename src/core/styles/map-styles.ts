import type { OfficeLanguage } from '../i18n/text-languages.ts';
import type { MapStyleSettings, PublicSettings } from '../settings.ts';

const style = (id: string) => `mapbox://styles/mapbox/${id}?optimize=true`;
const onLight = { polyColor: '#000', polyOpacity: 0.1 };
const onDark = { polyColor: '#fff', polyOpacity: 0.3 };

/** The map styles that a theme can choose, with the colour of the trigger circles on each. */
export const mapboxStyles: Readonly<Record<string, MapStyleSettings & { label: Record<OfficeLanguage, string> }>> = {
  default: { label: { nl: 'Standaard', en: 'Default', de: 'Standard' }, url: style('streets-v11'), ...onLight },
  satellite: {
    label: { nl: 'Satelliet', en: 'Satellite', de: 'Satellit' },
    url: style('satellite-streets-v11'),
    ...onDark,
  },
  outdoors: { label: { nl: 'Outdoor', en: 'Outdoor', de: 'Outdoor' }, url: style('outdoors-v11'), ...onLight },
  light: { label: { nl: 'Licht', en: 'Light', de: 'Licht' }, url: style('light-v10'), ...onLight },
  dark: { label: { nl: 'Donker', en: 'Dark', de: 'Dunkel' }, url: style('dark-v10'), ...onDark },
};

/**
 * How a theme's map is drawn. The deployment's own styles replace built-in ones of the same key; without `url` the
 * deployment's map style serves.
 */
export function mapStyleFor(
  theme: { mapStyle?: string } | null | undefined,
  { CUSTOM_MAPS, MAPBOX_API_KEY_NEW }: Pick<PublicSettings, 'CUSTOM_MAPS' | 'MAPBOX_API_KEY_NEW'>,
): Omit<MapStyleSettings, 'label' | 'url'> & { url?: string } {
  // Only the map service has pictures from above: without its key streets take their place, with areas that show on them.
  const satellite = mapboxStyles[MAPBOX_API_KEY_NEW ? 'satellite' : 'default'];
  const styles = new Map(Object.entries({ ...mapboxStyles, satellite, ...CUSTOM_MAPS }));
  return styles.get(theme?.mapStyle ?? '') ?? onLight;
}
