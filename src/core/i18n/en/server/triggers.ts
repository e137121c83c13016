export const triggers = {
  latlng_user_blank_default_description: 'Fires as soon as players have placed __eventName__ on the map.',
  latlng_user_blank_name_suffix: '(placed)',
} as const;
