import type { gameTypes as keys } from '#core/i18n/en/office/game-types.ts';

export const gameTypes: Record<keyof typeof keys, string> = {
  admin_gametype_delete_warning:
    'Dieser Spieltyp wird mit seinen Triggern und Aktionen endgültig gelöscht. Standorte, die daraus entstanden sind: __count__.',
  admin_gametype_send_score_email_error:
    'Eine E-Mail ohne Punkte und ohne Fotos wäre leer. Wählen Sie mindestens eines davon.',
};
