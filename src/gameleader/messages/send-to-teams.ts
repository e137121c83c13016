import { i18n } from '#core/i18n/i18n.ts';
import type { createMessage } from '#model/play/message-operations.ts';
import type { TeamAddress } from '#model/play/messages.ts';
import type { Team } from '#model/play/teams.ts';
import { KeptCalls } from '#platform/client/kept-calls.ts';
import { pageClient } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { randomId } from '#platform/shared/ids.ts';
import { giveBack } from '#ui/chat/waiting-messages.ts';
import { showNotice } from '#ui/notices.ts';

interface Receiver extends TeamAddress {
  teamName: string;
}

/** One text for some teams or all: each has it once, however often the page is loaded anew meanwhile. */
interface SentMessage {
  id: string;
  message: string;
  receivers: Receiver[];
  /** How the game leader calls them together. */
  recipient: string;
  /** The name of the field in which it was written. */
  draft: string;
}

const sentMessages = new KeptCalls<SentMessage>('messagesToTeams', deliver);

async function deliver({ id, message, receivers, recipient, draft }: SentMessage): Promise<void> {
  const writer = pageClient().userId;
  const send = async ({ teamId, groupId }: Receiver) => {
    const create = remote<typeof createMessage>('createMessage', { callId: `${id} ${teamId}` });
    await create({ message }, 'host', { teamId, groupId });
  };
  const answers = await Promise.allSettled(receivers.map(send));
  // After a login that ended the message waits for the next one.
  if (writer && !pageClient().userId) return;
  const missed = receivers.filter((_, i) => answers[i]?.status === 'rejected');
  const tell = (kind: 'success' | 'error', who: string) => {
    const key = kind === 'success' ? 'gameleader_messages_sent_confirmation' : 'gameleader_messages_sent_error';
    showNotice({ kind, message: i18n.markup(key, { recipient: who }), options: {} });
  };
  if (receivers.length && !missed.length) return tell('success', recipient);
  for (const answer of answers) if (answer.status === 'rejected') console.warn(answer.reason);
  const isWithNobody = missed.length === receivers.length;
  tell('error', isWithNobody ? recipient : missed.map(({ teamName }) => teamName).join(', '));
  // What some teams have mustn't go to all of them again.
  for (const place of isWithNobody ? [draft] : missed.map(({ teamId }) => teamId)) giveBack(place, message, writer);
}

/** Writes to each of the teams, and tells the game leader once whether they have it. */
export function sendToTeams(
  teams: readonly Team[],
  written: Pick<SentMessage, 'message' | 'recipient' | 'draft'>,
): void {
  const receivers = teams.map(({ _id: teamId, groupId, teamName }) => ({ teamId, groupId, teamName }));
  sentMessages.send({ ...written, id: randomId(), receivers });
}

/** Sends the messages that an earlier page has left. */
export const sendWaitingToTeams = (): void => sentMessages.resume();
