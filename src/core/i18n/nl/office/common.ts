import type { common as keys } from '#core/i18n/en/office/common.ts';

export const common: Record<keyof typeof keys, string> = {
  add: 'Toevoegen',
  admin_cancel_button: 'Annuleren',
  admin_change_saved: 'Opgeslagen',
  admin_delete_button: 'Verwijderen',
  admin_duplicate_button: 'Kopie maken',
  admin_duplicate_confirmation_caption: 'Kopie maken?',
  admin_duplicate_confirmation_text: 'Je krijgt een kopie van __what__ die je naar wens kunt aanpassen.',
  admin_duplicate_what_application: 'dit speltype',
  admin_duplicate_what_theme: 'dit thema',
  admin_nav_copy: 'kopie',
  admin_save_button: 'Opslaan',
};
