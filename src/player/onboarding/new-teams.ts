import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { Group } from '#model/places/groups.ts';
import type { createTeam as CreateTeam } from '#model/play/team-operations.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { stateKey } from '#platform/client/state.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import { refusalText } from '#ui/refusal-text.ts';
import { inform } from '../ui/dialogs.tsx';

type Sent = Parameters<typeof CreateTeam>;

/** A new team as the server gets it. */
type TeamRecord = Sent[1];

interface SentTeam {
  callId: string;
  sentAt: number;
  sent: Sent;
}

/** The new team whose answer hasn't come yet. It outlives the page: made again under its id, the call counts once. */
const sentTeam = stateKey<SentTeam>('sentTeam', { keep: 'login' });

/** Milliseconds for which the server surely remembers the call: later it would make another team. */
const remembered = 20 * 60 * 60_000;

/** Makes a team of this phone's group, and gives its id. */
export function makeTeam({ _id }: Group, team: TeamRecord): Promise<string> {
  const minutesFromUTC = -new Date().getTimezoneOffset();
  const sent: Sent = [_id, team, null, i18n.getLanguage() ?? 'en', minutesFromUTC];
  return deliver({ callId: randomId(), sentAt: serverNow(), sent });
}

/** The call for a new team that this page makes. */
let underWay: { callId: string; answer: Promise<string> } | undefined;

/** Goes on with the team that an earlier page has sent for this group, if there is one. */
export function madeEarlier({ _id }: Group): Promise<string> | undefined {
  const earlier = clientState.get(sentTeam);
  const isOpen = earlier?.sent[0] === _id && serverNow() - earlier.sentAt < remembered;
  if (!isOpen) return undefined;
  return underWay?.callId === earlier.callId ? underWay.answer : deliver(earlier);
}

function deliver(team: SentTeam): Promise<string> {
  const answer = answerTo(team);
  underWay = { callId: team.callId, answer };
  return answer;
}

async function answerTo(team: SentTeam): Promise<string> {
  clientState.set(sentTeam, team);
  try {
    return await remote<typeof CreateTeam>('createTeam', { callId: team.callId })(...team.sent);
  } finally {
    // After a login that ended, the team waits for the next one.
    const isOver = pageClient().userId && clientState.get(sentTeam)?.callId === team.callId;
    if (isOver) clientState.set(sentTeam, undefined);
  }
}

/** Texts for reasons that the players read in their own language. */
const reasons: Record<string, TextKey> = {
  302: 'group_locked_error',
  303: 'teams_name_taken_error',
  304: 'team_group_full_i',
};

/** Tells why the server refused a new team. */
export function tellFailure(failure: unknown): void {
  const reason = failure instanceof Failure ? reasons[failure.code] : undefined;
  const text = reason ? i18n.__(reason) : failure instanceof Error ? failure.message : String(failure);
  void inform(i18n.__('player_alert_error'), refusalText(failure, text));
}
