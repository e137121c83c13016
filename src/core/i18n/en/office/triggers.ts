export const triggers = {
  admin_gametype_triggers_quiz_mode_error_changeproperty:
    'Quiz mode doesn’t go together with a property check. Remove that action from this trigger first.',
  admin_gametype_triggers_quiz_mode_error_negative_blank_trigger:
    'In quiz mode a wrong answer can’t fire another trigger. Remove that setting from this trigger’s actions first.',
  admin_gametype_triggers_quiz_mode_max_exceeded: 'A quiz can change 3 properties at most.',
  admin_gametype_triggers_remove_error:
    'This trigger is still used by an action of “__event__”. Remove that action first.',
  admin_gametype_triggers_remove_error_blank_placement:
    'This trigger fires when players place “__event__”. It goes when you remove that one.',
  admin_gametype_triggers_remove_negative_error:
    'This trigger still fires when something goes wrong in “__event__”. Change that action first.',
  admin_gametype_triggers_remove_option_error:
    'Players can still choose this trigger in “__event__”. Remove that option first.',
} as const;
