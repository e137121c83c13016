import type { createMessage } from '#model/play/message-operations.ts';
import { Messages, type TeamAddress } from '#model/play/messages.ts';
import { clientState } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { stateKey } from '#platform/client/state.ts';
import { firstIdOf } from '#platform/shared/derived-ids.ts';
import { randomId } from '#platform/shared/ids.ts';

interface WaitingMessage {
  id: string;
  from: TeamAddress;
  message: string;
}

/** What players have written and the server has not confirmed yet. It outlives the page, and counts once. */
const waitingMessages = stateKey<readonly WaitingMessage[]>('waitingMessages', { keep: 'login', initial: [] });

/** What a team is writing. It outlives the page: an assignment that opens by itself takes its place. */
export const draftMessage = (teamId: string) => stateKey(`message ${teamId}`, { keep: 'login', initial: '' });

/** What a team has written and doesn't see among its messages yet. Observed. */
export const waitingMessagesOf = (teamId: string): WaitingMessage[] =>
  clientState
    .get(waitingMessages)
    .filter(({ id, from }) => from.teamId === teamId && !Messages.live.findOne(firstIdOf(id, Messages.name)));

/** The calls of this page. Calls that an earlier page has begun have to be made again. */
const underWay = new Set<string>();

async function deliver({ id, from, message }: WaitingMessage): Promise<void> {
  underWay.add(id);
  try {
    await remote<typeof createMessage>('createMessage', { callId: id })({ message }, from, 'host', 'TeamToHost');
  } catch (error) {
    console.warn(error);
    // What was refused comes back, unless its writer has gone on.
    const draft = draftMessage(from.teamId);
    if (!clientState.get(draft)) clientState.set(draft, message);
  } finally {
    underWay.delete(id);
    const others = clientState.get(waitingMessages).filter(waiting => waiting.id !== id);
    clientState.set(waitingMessages, others.length ? others : undefined);
  }
}

/** Writes to the game leader. */
export function sendMessage(from: TeamAddress, message: string): void {
  const written = { id: randomId(), from, message };
  clientState.set(waitingMessages, [...clientState.get(waitingMessages), written]);
  void deliver(written);
}

/** Goes on with what an earlier page has left. */
export function sendWaitingMessages(): void {
  for (const waiting of clientState.get(waitingMessages)) {
    if (!underWay.has(waiting.id)) void deliver(waiting);
  }
}
