import type { trackers as keys } from '#core/i18n/en/office/trackers.ts';

export const trackers: Record<keyof typeof keys, string> = {
  admin_ar_convert_failed: '__name__ kon niet worden omgezet: __reason__',
  admin_ar_delete_confirmation_caption: 'Deze tracker verwijderen?',
  admin_ar_delete_confirmation_message: 'Je kunt hem niet terughalen.',
  admin_ar_in_use: 'Een actie van ‘__event__’ in ‘__gameType__’ gebruikt deze tracker nog. Haal hem daar eerst weg.',
  admin_ar_in_use_at: '‘__place__’ toont deze tracker nog, in een actie van ‘__event__’. Haal hem daar eerst weg.',
  admin_ar_name_caption: 'Naam',
  admin_ar_name_error_text: 'Gebruik letters, cijfers, spaties, koppeltekens en lage streepjes.',
  admin_ar_name_placeholder: 'Stadhuis',
  admin_ar_name_taken: 'Er is al een tracker met deze naam. Kies een andere.',
  admin_ar_overview_help_body:
    'Een tracker is een afbeelding die telefoons herkennen: een poster, een bord, een schilderij. In een actie leg je er een eigen afbeelding op. De sterren zeggen hoe goed telefoons hem vinden. <strong>Veel details over de hele afbeelding</strong> helpen; egale vlakken, herhaalde patronen en spiegelingen niet.',
  admin_ar_overview_help_caption: 'Wat maakt een goede tracker?',
  admin_ar_quality: '__rating__ van 3 sterren',
  admin_ar_tracking_image_file_select_button: 'Afbeelding kiezen',
  admin_ar_tracking_image_label: 'Afbeelding om te herkennen',
  admin_ar_type_caption: 'Soort',
  admin_ar_unfinished:
    'De tracker is opgeslagen, maar telefoons herkennen hem nog niet: __reason__. Probeer het opnieuw met de knop boven de trackers.',
};
