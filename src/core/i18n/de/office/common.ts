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
  admin_fileupload_too_large: 'Diese Datei ist zu groß. Die Grenze liegt bei __filesize__.',
  admin_fileupload_wrong_filetype: 'Diese Art von Datei geht hier nicht. Wählen Sie eine von diesen: __filetype__.',
  admin_icon_size: 'Größe des Symbols',
  admin_image_next: 'Nächstes Bild',
  admin_image_number: 'Bild __number__',
  admin_image_previous: 'Vorheriges Bild',
  admin_image_select_help: 'Bild auswählen',
  admin_image_unreadable: 'Diese Datei lässt sich nicht als Bild lesen. Wählen Sie eine andere.',
  admin_nav_copy: 'Kopie',
  admin_save_button: 'Speichern',
  admin_select_max_reached:
    'Sie können höchstens __maxOptions__ auswählen. Entfernen Sie eine Auswahl, um eine andere zu treffen.',
};
