import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import {
  type AnswerData,
  isOver,
  isStillAsked,
  isStuck,
  type Outcome,
  type StepEntry,
  type UserAction,
  type Verdict,
  type Visit,
} from '../progress.ts';
import type { Team } from '../teams.ts';
import { findEntry, type TriggerKey } from '../trigger-key.ts';
import { arrivalTogether, join } from './arrivals.ts';
import { assignmentOf, isAnswerTo, isLastMessage, refusalOf } from './assignments.ts';
import { walkInTime } from './expiry.ts';
import { firstOfChain } from './find-record.ts';
import { entriesOf, type Place } from './time-limits.ts';
import { isOpen, isOpenUntilItsTime, openedLast } from './trigger-states.ts';
import { startTimer } from './trigger-timers.ts';
import { type Firing, outcome, passes, settingsFor, type Timing, type Turn, tell, triggerFor } from './turn.ts';
import {
  actionAt,
  askAnew,
  fireAfterWalk,
  isAskedInVain,
  isCircling,
  isWalking,
  logPassedOver,
  logStep,
  playStep,
  stepOf,
  walk,
} from './walk.ts';

/** The team's progress before the first action of a trigger; none for a trigger without actions. */
function beginning({ actions }: Turn, { eventId, placementId }: TriggerKey): StepEntry | undefined {
  const first = firstOfChain(actions, eventId);
  return first && { eventId, ...(placementId && { placementId }), step: 0, actionId: first._id };
}

function openEntry(team: Team, entry: StepEntry): StepEntry {
  team.eventSteps ??= [];
  team.eventSteps.push(entry);
  return entry;
}

const isForManyUses = (turn: Turn, team: Team, { eventId }: StepEntry): boolean =>
  triggerFor(turn, team, eventId)?.genericProperties.eventMultiUse ?? false;

/** Begins a trigger for many uses again once its chain is done or stuck. A countdown goes on. */
function beginAgain(turn: Turn, team: Team, entry: StepEntry): void {
  if (!isOver(entry) || !isForManyUses(turn, team, entry)) return;
  Object.assign(entry, { userAction: null, data: null }, beginning(turn, entry));
  if (entry.timer?.status === 'ENDED' || entry.timer?.status === 'STOPPED') delete entry.timer;
}

/** Whether the team has been at the place since its chain ended: a visit counts once for all phones. */
function isSameVisit(turn: Turn, team: Team, entry: StepEntry, { phone, stays = false }: Visit): boolean {
  const { visit: last } = entry;
  if (!last) return stays;
  // A place that was closed for a while opens for a new visit, also to those who waited there.
  if (openedLast(settingsFor(turn, team, entry), turn.now) > last.at) return false;
  return stays || (last.phone !== phone && turn.now - last.at < arrivalTogether);
}

/** Whether others have closed the trigger while the players' phone was on its way, or without a connection. */
function isClosed(turn: Turn, team: Team, key: TriggerKey, { visit, byHand }: Firing): boolean {
  const isInList = byHand === 'in the list';
  const settings = visit || isInList ? settingsFor(turn, team, key) : undefined;
  if (!settings) return false;
  // Who came without a line before the time of a place was over, came in time.
  const wasOpen = visit?.cameAt !== undefined && isOpenUntilItsTime(settings, Math.min(visit.cameAt, turn.now));
  return !((isOpen(settings, turn.now) || wasOpen) && (visit || settings.eventVisible !== false));
}

/** Counts the message that ends the chain of a trigger for many uses as read: it keeps nobody else from using that. */
function readLastMessage(turn: Turn, team: Team, entry: StepEntry): void {
  const action = actionAt(turn, entry);
  const isMessage = action && isLastMessage(turn, action) && entry.userAction?.status === 'new';
  if (!isMessage || isAskedInVain(turn, entry) || isCircling(turn, team, entry.eventId)) return;
  if (isForManyUses(turn, team, entry)) walk(turn, team, entry, { answer: { confirm: true } });
}

/** Tells players that others have closed the place meanwhile. */
function tellClosed(turn: Turn, team: Team, { byHand }: Firing): Outcome {
  const message = i18n.__('trigger_has_closed', {}, team.teamLanguage);
  const result = outcome({ code: globals.NO_MORE_ACTIONS, message, display: byHand !== undefined });
  tell(turn, team, result);
  return result;
}

/** Starts the trigger's countdown, or logs why it doesn't. */
function countDown(turn: Turn, team: Team, entry: StepEntry, isNew: boolean, timing: Timing): void {
  const whyNot = startTimer(turn, team, entry, isNew, timing);
  if (whyNot) logPassedOver(turn, team, entry, whyNot);
}

/**
 * Leads players to the assignment that waits for them already. It opens again for a phone that comes from outside, not for
 * one that stayed or was taken out there.
 */
function leadBack({ now }: Turn, assignment: UserAction, comesFromOutside: boolean): Outcome {
  const opens = comesFromOutside && assignment.openDirect;
  const waits = outcome({ code: globals.ALREADY_IN_INBOX, ...(opens && { openDirect: true }) });
  return refusalOf(assignment, now) ?? waits;
}

/** Fires a trigger: its countdown starts, or its chain runs. Nothing comes of a trigger without actions. */
export function fire(turn: Turn, team: Team, key: TriggerKey, firing: Firing = {}): Outcome | undefined {
  const { timing, visit, byHand } = firing;
  const known = findEntry(team.eventSteps, key);
  const start = known ?? beginning(turn, key);
  if (!start) return undefined;
  // A question that waits for the team goes on at a closed place, too; a check that failed is a new try there.
  if ((!known?.userAction || isOver(known)) && isClosed(turn, team, key, firing)) return tellClosed(turn, team, firing);
  const entry = known ?? openEntry(team, start);
  const isUnderWay = isWalking(turn, team, key.eventId);
  const isByPlayers = visit !== undefined || byHand !== undefined;
  const isSame = visit !== undefined && isSameVisit(turn, team, entry, visit);
  if (isSame && isOver(entry)) {
    if (entry.visit) join(entry.visit, visit.phone);
    return outcome({ success: true, code: globals.NO_MORE_ACTIONS });
  }
  const startsCountdown = timing !== undefined && timing.length > 0;
  if (!isUnderWay && !isByPlayers && !startsCountdown) readLastMessage(turn, team, entry);
  if (!isUnderWay) beginAgain(turn, team, entry);
  if (firing.helps && isStuck(entry)) askAnew(entry);
  const isTriedAgain = isSame && entry.visit !== undefined;
  if (visit) entry.visit = { phone: visit.phone, at: turn.now };
  if (startsCountdown) {
    countDown(turn, team, entry, !known, timing);
    return undefined;
  }
  if (isUnderWay) {
    fireAfterWalk(turn, team, key);
    return undefined;
  }
  if (isAskedInVain(turn, entry)) askAnew(entry);
  if (!isByPlayers && (entry.userAction || !entry.actionId)) {
    logPassedOver(turn, team, entry, entry.actionId ? 'fired_before_its_end' : 'fired_after_its_use');
  }
  if (entry.userAction) return leadBack(turn, entry.userAction, visit !== undefined && !isSame);
  return walk(turn, team, entry, undefined, isTriedAgain);
}

/** Why the team's answer doesn't count, if it is none to what the team is asked now. */
function refusalFor(turn: Turn, team: Team, entry: StepEntry, data: AnswerData): Outcome | undefined {
  const { userAction } = entry;
  const action = actionAt(turn, entry);
  if (!action && !data.actionId) return outcome({ success: true, code: globals.NO_MORE_ACTIONS });
  if (action && userAction && isAnswerTo(data, action, turn, team)) {
    // The same action has been asked again since: the phone that sent this shows the new one.
    if (!isStillAsked({ askedAt: data.askedAt }, userAction)) {
      return outcome({ code: data.confirm ? globals.ALREADY_IN_INBOX : globals.QUESTION_EXPIRED, openDirect: true });
    }
    return refusalOf(userAction, turn.now, data);
  }
  const isLate = data.actionId !== undefined && data.actionId !== action?._id;
  const code = isLate ? globals.QUESTION_EXPIRED : globals.INPUT_REQUIRED;
  return outcome({ code, ...(userAction?.openDirect && { openDirect: true }) });
}

/** What the log tells game leaders of an answer that came at the wrong time: it may have been right. */
const wrongTimes: Partial<Record<number, TextKey>> = {
  [globals.QUESTION_EXPIRED]: 'answer_too_late',
  [globals.NO_MORE_ACTIONS]: 'answer_too_late',
  [globals.WAIT_FOR_RETRY_TIMEOUT]: 'answer_too_early',
};

/** Takes the team's answer to what it is asked now. Any other changes nothing. */
export function answer(turn: Turn, team: Team, place: Place, data: AnswerData): Outcome | undefined {
  const entry = findEntry(entriesOf(team, place), place);
  if (!entry) return place.isReview ? undefined : answerAtOnce(turn, team, place, data);
  if (isAskedInVain(turn, entry)) return fire(turn, team, entry);
  const refusal = refusalFor(turn, team, entry, data);
  if (refusal) {
    const reason = wrongTimes[refusal.code];
    const message = reason ? i18n.__(reason, {}, team.teamLanguage) : '';
    if (reason) logStep({ turn, team, entry }, data, { ...refusal, success: false, message });
    return refusal;
  }
  entry.data = data;
  const takesBackEnd = entry.userAction?.status === 'expired';
  return (takesBackEnd ? walkInTime : walk)(turn, team, entry, { answer: data });
}

/** Fires a trigger and answers its first question: a team may send both together. */
function answerAtOnce(turn: Turn, team: Team, place: Place, data: AnswerData): Outcome | undefined {
  const start = beginning(turn, place);
  const action = start && actionAt(turn, start);
  if (!action || !isAnswerTo(data, action, turn, team)) {
    return data.actionId ? undefined : fire(turn, team, place, { byHand: 'elsewhere' });
  }
  const entry = openEntry(team, { ...start, userAction: assignmentOf(action, turn.now), data });
  return walk(turn, team, entry, { answer: data });
}

const isSameAnswer = (sent: AnswerData | null | undefined, judged: AnswerData) =>
  (['answer', 'photoId', 'videoId'] as const).every(field => sent?.[field] === judged[field]);

/** Judges the pending answer that the verdict carries: the key of a placed copy comes without its placement. */
export function judge(turn: Turn, team: Team, place: Place, verdict: Verdict): Outcome | undefined {
  const entry = entriesOf(team, place)?.find(
    ({ eventId, placementId, userAction, data }) =>
      eventId === place.eventId &&
      (!place.placementId || placementId === place.placementId) &&
      userAction?.status === 'pending' &&
      isStillAsked(verdict, userAction) &&
      isSameAnswer(data, verdict),
  );
  if (!entry) return undefined;
  const action = isAskedInVain(turn, entry) ? undefined : actionAt(turn, entry);
  if (!entry.isReview) return action ? walk(turn, team, entry, { verdict }) : fire(turn, team, entry);
  const result = action ? playStep(stepOf(turn, team, entry, action), { verdict }, 0) : passes();
  if (result.success) team.reviewSteps = team.reviewSteps?.filter(other => other !== entry);
  return result;
}
