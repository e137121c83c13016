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
  admin_fileupload_too_large: 'Dit bestand is te groot. De grens is __filesize__.',
  admin_fileupload_wrong_filetype: 'Dit soort bestand werkt hier niet. Kies een van deze: __filetype__.',
  admin_icon_size: 'Grootte van het icoon',
  admin_image_next: 'Volgende afbeelding',
  admin_image_number: 'Afbeelding __number__',
  admin_image_previous: 'Vorige afbeelding',
  admin_image_select_help: 'Kies een afbeelding',
  admin_image_unreadable: 'Dit bestand is niet als afbeelding te lezen. Kies een ander.',
  admin_nav_copy: 'kopie',
  admin_save_button: 'Opslaan',
  admin_select_max_reached: 'Je kunt er hooguit __maxOptions__ kiezen. Haal er een weg om een andere te kiezen.',
};
