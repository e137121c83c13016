import { i18n } from '#core/i18n/i18n.ts';
import type { createMessage } from '#model/play/message-operations.ts';
import type { TeamAddress } from '#model/play/messages.ts';
import type { Team } from '#model/play/teams.ts';
import { KeptCalls } from '#platform/client/kept-calls.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { randomId } from '#platform/shared/ids.ts';
import { draftMessage, giveBack } from '#ui/chat/waiting-messages.ts';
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
  /** When it was written, by the device's clock. Older pages have left messages without it. */
  since?: number;
}

/**
 * Milliseconds after which a text doesn't leave any more: it may speak of a time that is over. Its writer has it back as soon
 * as there is a connection.
 */
const patience = 30 * 60_000;

const sentMessages = new KeptCalls<SentMessage>('messagesToTeams', deliver);

async function deliver({ id, message, receivers, recipient, draft, since = Date.now() }: SentMessage): Promise<void> {
  const writer = pageClient().userId;
  const until = since + patience;
  const send = async ({ teamId, groupId }: Receiver) => {
    if (Date.now() > until) throw new Error('An earlier page left this message too long ago');
    const create = remote<typeof createMessage>('createMessage', { callId: { id: `${id} ${teamId}`, until } });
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
  // What some teams have mustn't go to all of them again, and in the field something else may stand by now.
  const hasPlace = isWithNobody && !clientState.get(draftMessage(draft));
  for (const place of hasPlace ? [draft] : missed.map(({ teamId }) => teamId)) giveBack(place, message, writer);
}

/** Writes to each of the teams, and tells the game leader once whether they have it. */
export function sendToTeams(
  teams: readonly Team[],
  written: Pick<SentMessage, 'message' | 'recipient' | 'draft'>,
): void {
  const receivers = teams.map(({ _id: teamId, groupId, teamName }) => ({ teamId, groupId, teamName }));
  sentMessages.send({ ...written, id: randomId(), receivers, since: Date.now() });
}

/** The text from this field that is on its way from this page to them. Observed. */
export const sendingFrom = (draft: string, recipient: string): string | undefined =>
  sentMessages.underWay.find(sent => sent.draft === draft && sent.recipient === recipient)?.message;

/** Sends the messages that an earlier page has left. */
export const sendWaitingToTeams = (): void => sentMessages.resume();
