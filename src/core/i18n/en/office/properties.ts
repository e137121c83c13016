export const properties = {
  admin_gametype_properties_remove_error:
    'This property is still used under “__eventName__”, by the action “__actionType__”. Remove that action first.',
  admin_gametype_properties_remove_error_quizmode:
    'The quiz of “__eventName__” still changes this property. Take it out of that trigger first.',
} as const;
