import type { groups as keys } from '#core/i18n/en/office/groups.ts';

export const groups: Record<keyof typeof keys, string> = {
  admin_rollout_group_access_code_caption: 'Zugangscode',
  admin_rollout_group_host_access_code_caption: 'Code für die Spielleitung',
  admin_rollout_group_username_caption: 'Benutzername',
  groups_name_taken_error: 'Es gibt schon eine Gruppe mit diesem Namen. Wählen Sie einen anderen.',
};
