import type { locations as keys } from '#core/i18n/en/office/locations.ts';

export const locations: Record<keyof typeof keys, string> = {
  admin_gametype_caption_edit: 'Öffnen',
  admin_geocoding_coordinate_found: 'Gehe zu',
  admin_geocoding_coordinate_notfound: 'Diesen Ort gibt es auf der Erde nicht. Der Breitengrad steht zuerst.',
  admin_geocoding_error_notfound: 'Nichts gefunden. Versuchen Sie einen anderen Namen.',
  admin_geocoding_error_service: 'Die Suche geht gerade nicht. Koordinaten gehen trotzdem.',
  admin_geocoding_input_help_text: 'Geben Sie einen Ort ein, oder Koordinaten wie 52.37, 4.89.',
  admin_geocoding_input_placeholder: 'Ort suchen',
  admin_location_overview_caption: 'Standorte',
  admin_location_overview_edit: 'Öffnen',
  admin_location_overview_filter_caption: 'Spieltyp',
  admin_location_overview_filter_showall: 'Alle Spieltypen',
  admin_location_overview_filter_showarchived: 'Auch archivierte',
  admin_location_overview_new: 'Neuer Standort',
  admin_map_help: 'Karte. Pfeiltasten verschieben sie, Enter nimmt die Mitte als Ziel.',
  admin_map_zoom_in: 'Vergrößern',
  admin_map_zoom_out: 'Verkleinern',
  admin_rollout_center: 'Mitte des Standorts',
};
