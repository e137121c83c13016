import type { common as keys } from '#core/i18n/en/office/common.ts';

export const common: Record<keyof typeof keys, string> = {
  add: 'Hinzufügen',
  admin_cancel_button: 'Abbrechen',
  admin_change_saved: 'Gespeichert',
  admin_delete_button: 'Löschen',
  admin_duplicate_button: 'Kopie anlegen',
  admin_duplicate_confirmation_caption: 'Kopie anlegen?',
  admin_duplicate_confirmation_text: 'Sie können __what__ kopieren und die Kopie nach Wunsch ändern.',
  admin_duplicate_what_application: 'diesen Spieltyp',
  admin_duplicate_what_theme: 'dieses Thema',
  admin_nav_copy: 'Kopie',
  admin_save_button: 'Speichern',
};
