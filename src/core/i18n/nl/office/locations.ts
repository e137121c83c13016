import type { locations as keys } from '#core/i18n/en/office/locations.ts';

export const locations: Record<keyof typeof keys, string> = {
  admin_location_overview_caption: 'Locaties',
  admin_location_overview_edit: 'Openen',
  admin_location_overview_filter_caption: 'Speltype',
  admin_location_overview_filter_showall: 'Alle speltypes',
  admin_location_overview_filter_showarchived: 'Ook gearchiveerde',
  admin_location_overview_new: 'Nieuwe locatie',
};
