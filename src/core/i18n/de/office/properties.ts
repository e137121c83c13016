import type { properties as keys } from '#core/i18n/en/office/properties.ts';

export const properties: Record<keyof typeof keys, string> = {
  admin_gametype_properties_alert: 'Änderungen melden',
  admin_gametype_properties_alert_help: 'Spieler erhalten eine Meldung, wenn sich der Wert ändert',
  admin_gametype_properties_default_value: 'Wert zu Beginn',
  admin_gametype_properties_display: 'Sichtbar',
  admin_gametype_properties_display_help: 'Spieler sehen den Wert',
  admin_gametype_properties_highscore: 'Rangliste',
  admin_gametype_properties_highscore_help: 'Die Eigenschaft entscheidet über die Plätze der Teams',
  admin_gametype_properties_highscore_place: 'Spalte __place__ der Rangliste',
  admin_gametype_properties_name: 'Name',
  admin_gametype_properties_name_error: 'Geben Sie einen Namen ein.',
  admin_gametype_properties_name_help: 'Höchstens 12 Zeichen: Er muss auf ein Telefon passen',
  admin_gametype_properties_name_long: 'Der Name darf höchstens 12 Zeichen haben: Er muss auf ein Handy passen.',
  admin_gametype_properties_name_taken: 'Es gibt schon eine Eigenschaft mit diesem Namen. Wählen Sie einen anderen.',
  admin_gametype_properties_none:
    'Noch keine Eigenschaften. Punkte zum Beispiel: Aktionen ändern sie, und sie ordnen die Teams.',
  admin_gametype_properties_propertyfor: 'Geführt für',
  admin_gametype_properties_propertyfor_game: 'Spiel',
  admin_gametype_properties_propertyfor_player: 'Jedes Team',
  admin_gametype_properties_ranking_full:
    'Die Rangliste hat Platz für __most__ Eigenschaften. Nehmen Sie zuerst eine andere heraus.',
  admin_gametype_properties_ranking_needed:
    'Eine Aktion von „__event__“ zeigt oder verbirgt die Rangliste, und die braucht diese Eigenschaft. Entfernen Sie diese Aktion zuerst.',
  admin_gametype_properties_remove_error:
    'Diese Eigenschaft wird noch unter „__eventName__“ verwendet, von der Aktion „__actionType__“. Entfernen Sie diese Aktion zuerst.',
  admin_gametype_properties_remove_error_quizmode:
    'Das Quiz von „__eventName__“ ändert diese Eigenschaft noch. Nehmen Sie sie zuerst aus diesem Trigger heraus.',
  admin_gametype_properties_remove_warning: '„__name__“ wird endgültig gelöscht.',
  admin_gametype_properties_type: 'Art des Werts',
  admin_gametype_properties_type_boolean: 'Ja oder nein',
  admin_gametype_properties_type_number: 'Zahl',
  admin_gametype_properties_type_string: 'Text',
};
