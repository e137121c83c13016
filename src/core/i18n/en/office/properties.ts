export const properties = {
  admin_gametype_properties_alert: 'Tell about changes',
  admin_gametype_properties_alert_help: 'Players get a notice when the value changes',
  admin_gametype_properties_default_value: 'Value at the start',
  admin_gametype_properties_display: 'Visible',
  admin_gametype_properties_display_help: 'Players see the value',
  admin_gametype_properties_highscore: 'Ranking',
  admin_gametype_properties_highscore_help: 'It decides the places of the teams',
  admin_gametype_properties_highscore_place: 'Column __place__ of the ranking',
  admin_gametype_properties_name: 'Name',
  admin_gametype_properties_name_error: 'Enter a name.',
  admin_gametype_properties_name_help: '12 characters at most: it has to fit on a phone',
  admin_gametype_properties_name_long: 'The name can have 12 characters at most: it has to fit on a phone.',
  admin_gametype_properties_name_taken: 'There is a property with this name already. Choose another one.',
  admin_gametype_properties_none:
    'No properties yet. Points are one, for example: actions change them, and they rank the teams.',
  admin_gametype_properties_propertyfor: 'Kept for',
  admin_gametype_properties_propertyfor_game: 'Game',
  admin_gametype_properties_propertyfor_player: 'Each team',
  admin_gametype_properties_ranking_full: 'The ranking has room for __most__ properties. Take another one out first.',
  admin_gametype_properties_ranking_needed:
    'An action of “__event__” shows or hides the ranking, which needs this property. Remove that action first.',
  admin_gametype_properties_remove_error:
    'This property is still used under “__eventName__”, by the action “__actionType__”. Remove that action first.',
  admin_gametype_properties_remove_error_quizmode:
    'The quiz of “__eventName__” still changes this property. Take it out of that trigger first.',
  admin_gametype_properties_remove_warning: '“__name__” will be gone for good.',
  admin_gametype_properties_type: 'Kind of value',
  admin_gametype_properties_type_boolean: 'Yes or no',
  admin_gametype_properties_type_number: 'Number',
  admin_gametype_properties_type_string: 'Text',
} as const;
