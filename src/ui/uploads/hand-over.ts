import { globals } from '#core/globals.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { FileInfo } from '#model/content/media.ts';
import type { createMessage } from '#model/play/message-operations.ts';
import type { handleEventTriggered, TriggerCallResult } from '#model/play/trigger-entry.ts';
import type { insertUpload } from '#model/play/upload-operations.ts';
import { remote } from '#platform/client/remote.ts';
import { whyTooLate } from '../late-answer.ts';
import { currentPage, goTo } from '../navigation.ts';
import type { Sending } from './sending.ts';

/** Shows the sender the outcome. */
export type Tell = (key: TextKey, type?: 'error' | 'info') => void;

/** Why an answer changes nothing. For other answers the engine tells. */
const wrongTimes: Partial<Record<number, TextKey>> = {
  [globals.WAIT_FOR_RETRY_TIMEOUT]: 'player_assignments_photo_capture_error',
  [globals.APPROVAL_REQUIRED]: 'player_assignments_checking_caption',
};

/** The team goes back to the map, unless the answer opened something or its player has moved on meanwhile. */
function leaveAnswered(triggerKey: string, answer: TriggerCallResult | null): void {
  const { name, params } = currentPage();
  const isThere = name === 'play.assignments_new.item_new' && params._eventId === triggerKey;
  if (answer && !answer.result.openDirect && isThere) goTo('play.home_new', { _id: params._id ?? '' });
}

/** Tells of one of several teams whether it got what was meant for all of them. */
export type TellOfTeam = (teamId: string, isReached: boolean) => void;

type Stored = Sending & { stored: FileInfo };

/**
 * Registers a stored photo or video for its teams, and sends it as an answer or a message. It fails when it reached no
 * team. Steps that the server has done before a reload count once. `before` is asked ahead of each step: a file that is
 * cancelled there was not sent.
 */
export async function handOver(
  sending: Stored,
  before: () => Promise<void>,
  tell: Tell,
  tellOfTeam?: TellOfTeam,
): Promise<void> {
  const { teamIds } = sending;
  // All teams get it at once: on a slow line the last one would have a clue a minute after the first.
  await before();
  const registering = teamIds.map(teamId => register(teamId, sending));
  await Promise.allSettled(registering);
  await before();
  const sent = await Promise.allSettled(
    registering.map(async (registered, i) => send(teamIds[i] ?? '', sending, await registered, tell)),
  );
  const failures = sent.filter(outcome => outcome.status === 'rejected');
  if (teamIds.length > 1)
    for (const [i, { status }] of sent.entries()) tellOfTeam?.(teamIds[i] ?? '', status === 'fulfilled');
  if (failures.length === teamIds.length) throw failures[0]?.reason ?? new Error('There is no team yet.');
}

/** The id of a step for a team: one that is done again counts once. */
const stepOf = ({ id }: Sending, step: string, teamId: string) => ({ callId: `${id} ${step} ${teamId}` });

const register = (teamId: string, sending: Stored) =>
  remote<typeof insertUpload>('insertUpload', stepOf(sending, 'register', teamId))(
    sending.stored,
    sending.groupId,
    teamId,
  );

type Registered = Awaited<ReturnType<typeof register>>;

async function send(teamId: string, sending: Stored, { _id, image }: Registered, tell: Tell): Promise<void> {
  const { since: givenAt, type, groupId, isHost, question } = sending;
  if (question) {
    const { eventId, actionId, askedAt, isReview } = question;
    const data = { actionId, askedAt, givenAt, ...(type === 'photo' ? { photoId: _id } : { videoId: _id }) };
    const answer = remote<typeof handleEventTriggered>('handleEventTriggered', stepOf(sending, 'answer', teamId));
    const reply = await answer(groupId, teamId, eventId, data, undefined, undefined, isReview);
    const { code = 0, display } = reply?.result ?? {};
    const reason = code === globals.QUESTION_EXPIRED ? whyTooLate(teamId, question) : wrongTimes[code];
    // A second photo for what is being checked, or has moved on, is no mistake.
    if (reason && !display) tell(reason, code === globals.WAIT_FOR_RETRY_TIMEOUT ? 'error' : 'info');
    leaveAnswered(eventId, reply);
  } else if (type === 'photo') {
    const message = { message: '🖼', image };
    const team = { teamId, groupId };
    const write = remote<typeof createMessage>('createMessage', stepOf(sending, 'write', teamId));
    if (isHost) await write(message, 'host', team, 'HostToTeam');
    else await write(message, team, 'host', 'TeamToHost');
  }
}
