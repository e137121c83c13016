import type { locations as keys } from '#core/i18n/en/office/locations.ts';

export const locations: Record<keyof typeof keys, string> = {
  admin_location_overview_caption: 'Standorte',
  admin_location_overview_edit: 'Öffnen',
  admin_location_overview_filter_caption: 'Spieltyp',
  admin_location_overview_filter_showall: 'Alle Spieltypen',
  admin_location_overview_filter_showarchived: 'Auch archivierte',
  admin_location_overview_new: 'Neuer Standort',
};
