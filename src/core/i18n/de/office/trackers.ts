import type { trackers as keys } from '#core/i18n/en/office/trackers.ts';

export const trackers: Record<keyof typeof keys, string> = {
  admin_ar_convert_failed: '__name__ ließ sich nicht umwandeln: __reason__',
  admin_ar_delete_confirmation_caption: 'Diesen Tracker löschen?',
  admin_ar_delete_confirmation_message: 'Er lässt sich nicht zurückholen.',
  admin_ar_in_use:
    'Eine Aktion von „__event__“ in „__gameType__“ verwendet diesen Tracker noch. Entfernen Sie ihn dort zuerst.',
  admin_ar_in_use_at:
    '„__place__“ zeigt diesen Tracker noch, in einer Aktion von „__event__“. Entfernen Sie ihn dort zuerst.',
  admin_ar_name_caption: 'Name',
  admin_ar_name_error_text: 'Verwenden Sie Buchstaben, Ziffern, Leerzeichen, Binde- und Unterstriche.',
  admin_ar_name_placeholder: 'Rathaus',
  admin_ar_name_taken: 'Es gibt schon einen Tracker mit diesem Namen. Wählen Sie einen anderen.',
  admin_ar_overview_help_body:
    'Ein Tracker ist ein Bild, das Telefone wiedererkennen: ein Plakat, ein Schild, ein Gemälde. In einer Aktion legen Sie ein eigenes Bild darauf. Die Sterne sagen, wie gut Telefone ihn finden. <strong>Viele Details auf dem ganzen Bild</strong> helfen; glatte Flächen, sich wiederholende Muster und Spiegelungen nicht.',
  admin_ar_overview_help_caption: 'Was macht einen guten Tracker aus?',
  admin_ar_quality: '__rating__ von 3 Sternen',
  admin_ar_tracking_image_file_select_button: 'Bild auswählen',
  admin_ar_tracking_image_label: 'Bild zum Wiedererkennen',
  admin_ar_type_caption: 'Art',
  admin_ar_unfinished:
    'Der Tracker ist gespeichert, aber Telefone erkennen ihn noch nicht: __reason__. Versuchen Sie es noch einmal mit dem Knopf über den Trackern.',
};
