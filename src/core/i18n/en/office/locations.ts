export const locations = {
  admin_location_overview_caption: 'Locations',
  admin_location_overview_edit: 'Open',
  admin_location_overview_filter_caption: 'Game type',
  admin_location_overview_filter_showall: 'All game types',
  admin_location_overview_filter_showarchived: 'Archived ones too',
  admin_location_overview_new: 'New location',
} as const;
