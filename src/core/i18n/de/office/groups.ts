import type { groups as keys } from '#core/i18n/en/office/groups.ts';

export const groups: Record<keyof typeof keys, string> = {
  groups_name_taken_error: 'Es gibt schon eine Gruppe mit diesem Namen. Wählen Sie einen anderen.',
};
