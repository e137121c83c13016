import type { push as keys } from '#core/i18n/en/office/push.ts';

export const push: Record<keyof typeof keys, string> = {
  admin_push_confirmation: 'Alle gewählten Standorte und Gruppen sind auf dem neuesten Stand.',
  admin_push_individual_confirmation: 'Die Aktion ist auf dem neuesten Stand. Geänderte Standorte: __locations__.',
  admin_push_individual_error:
    'Die Aktion konnte nicht an Ihre Standorte weitergegeben werden. Versuchen Sie es noch einmal.',
  admin_push_progress: '__complete__ von __total__ fertig',
};
