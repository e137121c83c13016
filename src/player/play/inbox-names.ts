import { i18n } from '#core/i18n/i18n.ts';
import type { Group } from '#model/places/groups.ts';

/** The names of a game's chat and assignments: its author's, or the usual ones. */
export function inboxNames({ game }: Pick<Group, 'game'>): Record<'chat' | 'assignments', string> {
  const { gameTypeChatButton, gameTypeAssignmentButton } = game.genericProperties;
  const language = i18n.getLanguage() ?? '';
  return {
    chat: gameTypeChatButton?.[language] || i18n.__('new_player_inbox_navigation_chat'),
    assignments: gameTypeAssignmentButton?.[language] || i18n.__('new_player_inbox_navigation_assignments'),
  };
}
