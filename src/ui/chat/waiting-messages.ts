import { whyFailed } from '#core/i18n/refusals.ts';
import { asTyped } from '#core/typed-text.ts';
import type { createMessage } from '#model/play/message-operations.ts';
import { type Address, Messages, type MessageType, type TeamAddress } from '#model/play/messages.ts';
import { KeptCalls } from '#platform/client/kept-calls.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { stateKey } from '#platform/client/state.ts';
import { firstIdOf } from '#platform/shared/derived-ids.ts';
import { randomId } from '#platform/shared/ids.ts';
import { showNotice } from '../notices.ts';

interface WrittenMessage {
  from: Address;
  /** The receiver; without one, the game leaders: older pages have left such messages. */
  to?: Address;
  type?: MessageType;
  message: string;
}

interface WaitingMessage extends WrittenMessage {
  id: string;
}

const waitingMessages = new KeptCalls<WaitingMessage>('waitingMessages', deliver);

/** The unfinished text in a team's conversation. It outlives the page: something more urgent may take its place. */
export const draftMessage = (teamId: string) => stateKey(`message ${teamId}`, { keep: 'login', initial: '' });

/**
 * Puts a text that didn't reach the other side back into the conversation, unless its writer has gone on or signed out.
 * Who tries a theme has no login at all.
 */
export function giveBack(teamId: string, message: string, writer: string | null): void {
  const draft = draftMessage(teamId);
  if (pageClient().userId === writer && !clientState.get(draft)) clientState.set(draft, message);
}

/** The messages that a team has written and doesn't see in its chat yet. Observed. */
export const waitingMessagesOf = (teamId: string): WaitingMessage[] =>
  waitingMessages.waiting.filter(
    ({ id, from }) => from !== 'host' && from.teamId === teamId && !Messages.live.findOne(firstIdOf(id, Messages.name)),
  );

async function deliver({ id, from, to = 'host', type = 'TeamToHost', message }: WaitingMessage): Promise<void> {
  const writer = pageClient().userId;
  try {
    await remote<typeof createMessage>('createMessage', { callId: id })({ message }, from, to, type);
  } catch (error) {
    console.warn(error);
    // A message whose writer's login has ended waits for the next one.
    if (writer && !pageClient().userId) return;
    const team = [from, to].find((side): side is TeamAddress => side !== 'host');
    if (team) giveBack(team.teamId, message, writer ?? pageClient().userId);
    if (from === 'host') showNotice({ kind: 'error', message: asTyped(whyFailed(error)), options: {} });
  }
}

/** Writes from a team to its game leaders, or from them to a team. Under the same id it counts once. */
export const sendMessage = (written: WrittenMessage, id = randomId()): void => waitingMessages.send({ ...written, id });

/** Sends the messages that an earlier page has left. */
export const sendWaitingMessages = (): void => waitingMessages.resume();
