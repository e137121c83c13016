import type { groups as keys } from '#core/i18n/en/office/groups.ts';

export const groups: Record<keyof typeof keys, string> = {
  groups_name_taken_error: 'Er is al een groep met deze naam. Kies een andere.',
};
