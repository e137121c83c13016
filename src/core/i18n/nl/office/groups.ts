import type { groups as keys } from '#core/i18n/en/office/groups.ts';

export const groups: Record<keyof typeof keys, string> = {
  admin_rollout_group_access_code_caption: 'Toegangscode',
  admin_rollout_group_host_access_code_caption: 'Code voor de spelleider',
  admin_rollout_group_username_caption: 'Gebruikersnaam',
  groups_name_taken_error: 'Er is al een groep met deze naam. Kies een andere.',
};
