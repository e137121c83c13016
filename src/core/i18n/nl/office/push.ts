import type { push as keys } from '#core/i18n/en/office/push.ts';

export const push: Record<keyof typeof keys, string> = {
  admin_push_confirmation: 'Alle gekozen locaties en groepen zijn bijgewerkt.',
  admin_push_individual_confirmation: 'De actie is bijgewerkt. Gewijzigde locaties: __locations__.',
  admin_push_individual_error: 'De actie kon niet naar je locaties worden doorgezet. Probeer het nog eens.',
  admin_push_progress: '__complete__ van __total__ klaar',
};
