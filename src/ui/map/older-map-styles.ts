import { mapboxStyles } from '#core/styles/map-styles.ts';
import { publicSettings } from '#platform/shared/settings.ts';

/** The map styles for where no newer theme decides: in the console and in the older player interface. */
export function olderMapStyles(): { styles: (string | undefined)[]; accessToken?: string } {
  const { MAPBOX_API_KEY, MAPBOX_MAP, MAPBOX_NEWMAP, MAPBOX_API_KEY_NEW, MAPBOX_MAP_NEW } = publicSettings();
  const standard = mapboxStyles.default?.url;
  const styles = [MAPBOX_NEWMAP ? standard : MAPBOX_MAP, MAPBOX_MAP_NEW, standard];
  return { styles, accessToken: MAPBOX_API_KEY ?? MAPBOX_API_KEY_NEW };
}
