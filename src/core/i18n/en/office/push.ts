export const push = {
  admin_push_confirmation: 'All chosen locations and groups are up to date.',
  admin_push_individual_confirmation: 'The action is up to date. Locations changed: __locations__.',
  admin_push_individual_error: 'The action couldn’t be passed on to your locations. Please try again.',
  admin_push_progress: '__complete__ of __total__ done',
} as const;
