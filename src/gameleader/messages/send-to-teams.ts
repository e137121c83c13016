import { i18n } from '#core/i18n/i18n.ts';
import { createMessage } from '#model/play/message-operations.ts';
import type { Team } from '#model/play/teams.ts';
import { showNotice } from '#ui/notices.ts';

async function sendTo({ _id: teamId, groupId, teamName: recipient }: Team, message: string): Promise<boolean> {
  try {
    await createMessage({ message }, 'host', { teamId, groupId });
    const text = i18n.markup('gameleader_messages_sent_confirmation', { recipient });
    showNotice({ kind: 'success', message: text, options: {} });
    return true;
  } catch (error) {
    console.warn(error);
    const text = i18n.markup('gameleader_messages_sent_error', { recipient });
    showNotice({ kind: 'error', message: text, options: {} });
    return false;
  }
}

/** Writes to each of the teams at once, and tells the game leader of each whether it got the message. */
export const sendToTeams = (teams: readonly Team[], message: string): Promise<boolean>[] =>
  teams.map(team => sendTo(team, message));
