import type { locations as keys } from '#core/i18n/en/office/locations.ts';

export const locations: Record<keyof typeof keys, string> = {
  admin_gametype_caption_edit: 'Openen',
  admin_geocoding_coordinate_found: 'Ga naar',
  admin_geocoding_coordinate_notfound: 'Die plek is er niet op aarde. De breedtegraad komt eerst.',
  admin_geocoding_error_notfound: 'Niets gevonden. Probeer een andere naam.',
  admin_geocoding_error_service: 'Zoeken lukt nu niet. Coördinaten werken wel.',
  admin_geocoding_input_help_text: 'Typ een plaats, of coördinaten zoals 52.37, 4.89.',
  admin_geocoding_input_placeholder: 'Zoek een plaats',
  admin_location_overview_caption: 'Locaties',
  admin_location_overview_edit: 'Openen',
  admin_location_overview_filter_caption: 'Speltype',
  admin_location_overview_filter_showall: 'Alle speltypes',
  admin_location_overview_filter_showarchived: 'Ook gearchiveerde',
  admin_location_overview_new: 'Nieuwe locatie',
  admin_map_help: 'Kaart. Pijltjes verschuiven hem, Enter neemt het midden als doel.',
  admin_map_zoom_in: 'Inzoomen',
  admin_map_zoom_out: 'Uitzoomen',
  admin_rollout_center: 'Midden van de locatie',
};
