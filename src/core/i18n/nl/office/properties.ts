import type { properties as keys } from '#core/i18n/en/office/properties.ts';

export const properties: Record<keyof typeof keys, string> = {
  admin_gametype_properties_alert: 'Wijzigingen melden',
  admin_gametype_properties_alert_help: 'Spelers krijgen een melding als de waarde verandert',
  admin_gametype_properties_default_value: 'Waarde bij de start',
  admin_gametype_properties_display: 'Zichtbaar',
  admin_gametype_properties_display_help: 'Spelers zien de waarde',
  admin_gametype_properties_highscore: 'Ranglijst',
  admin_gametype_properties_highscore_help: 'De eigenschap bepaalt de plaatsen van de teams',
  admin_gametype_properties_highscore_place: 'Kolom __place__ van de ranglijst',
  admin_gametype_properties_name: 'Naam',
  admin_gametype_properties_name_error: 'Vul een naam in.',
  admin_gametype_properties_name_help: 'Hooguit 12 tekens: hij moet op een telefoon passen',
  admin_gametype_properties_name_long: 'De naam mag hoogstens 12 tekens hebben: hij moet op een telefoon passen.',
  admin_gametype_properties_name_taken: 'Er is al een eigenschap met deze naam. Kies een andere.',
  admin_gametype_properties_none:
    'Nog geen eigenschappen. Punten bijvoorbeeld: acties veranderen ze, en ze bepalen de stand.',
  admin_gametype_properties_propertyfor: 'Bijgehouden voor',
  admin_gametype_properties_propertyfor_game: 'Spel',
  admin_gametype_properties_propertyfor_player: 'Elk team',
  admin_gametype_properties_ranking_full:
    'De ranglijst heeft plaats voor __most__ eigenschappen. Haal er eerst een andere uit.',
  admin_gametype_properties_ranking_needed:
    'Een actie van ‘__event__’ toont of verbergt de ranglijst, en die heeft deze eigenschap nodig. Verwijder eerst die actie.',
  admin_gametype_properties_remove_error:
    'Deze eigenschap wordt nog gebruikt onder ‘__eventName__’, door de actie ‘__actionType__’. Verwijder die actie eerst.',
  admin_gametype_properties_remove_error_quizmode:
    'De quiz van ‘__eventName__’ wijzigt deze eigenschap nog. Haal haar eerst uit die trigger.',
  admin_gametype_properties_remove_warning: '‘__name__’ verdwijnt voorgoed.',
  admin_gametype_properties_type: 'Soort waarde',
  admin_gametype_properties_type_boolean: 'Ja of nee',
  admin_gametype_properties_type_number: 'Getal',
  admin_gametype_properties_type_string: 'Tekst',
};
