export const gameTypes = {
  admin_gametype_delete_warning:
    'This game type, with its triggers and actions, will be gone for good. Locations that were made from it: __count__.',
  admin_gametype_send_score_email_error:
    'An email without scores and without photos would be empty. Choose at least one of them.',
} as const;
