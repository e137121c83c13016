import { oneHappening } from '#allowances.ts';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { inputOf, isActionKind } from '../../content/action-kinds.ts';
import type { Action, ActionKind } from '../../content/actions.ts';
import type { AnswerData, Outcome, StepEntry } from '../progress.ts';
import type { Team } from '../teams.ts';
import { findEntry, type TriggerKey, triggerIdOf, writeTriggerKey } from '../trigger-key.ts';
import type { Upload } from '../uploads.ts';
import { actionEffects } from './action-effects.ts';
import { fileAssignment } from './assignments.ts';
import { withId } from './find-record.ts';
import { judgeByVerdict } from './judging.ts';
import { changeQuizProperties } from './properties.ts';
import { batchFrom } from './trigger-states.ts';
import { type Input, outcome, passes, type Step, type Turn, tell, triggerFor } from './turn.ts';

/**
 * The action at which the team stands. One that has gone gives way to the one in its place: teams go on behind it when they
 * follow their group, but servers of the version before didn't note what comes next.
 */
export function actionAt(
  { actions }: Pick<Turn, 'actions'>,
  { eventId, actionId, step }: StepEntry,
): Action | undefined {
  const isInPlace = ({ gameTypeEventId, seq }: Action) => gameTypeEventId === triggerIdOf(eventId) && seq === step;
  return actionId ? (withId(actions, actionId) ?? actions.find(isInPlace)) : undefined;
}

/** Whether the action of an assignment asks for nothing any more: its author took it out, or made another one of it. */
export function isAskedInVain({ actions }: Pick<Turn, 'actions'>, { userAction }: StepEntry): boolean {
  const action = withId(actions, userAction?._id);
  return !!userAction && !(action && inputOf(action));
}

/** Takes the question away at which the team stands: the chain goes on by asking it, or what stands in its place by now. */
export const askAnew = (entry: StepEntry): void => void Object.assign(entry, { userAction: null, data: null });

/** Moves an entry on to another action; without one the chain is done. */
export function moveOn(entry: StepEntry, next: string | null, steps = 1): void {
  Object.assign(entry, { actionId: next, step: entry.step + steps, userAction: null, data: null });
}

const walkName = (team: Team, eventId: string) => `${team._id}/${eventId}`;

export const isWalking = ({ underWay }: Turn, team: Team, eventId: string): boolean =>
  underWay.has(walkName(team, eventId));

/** Whether the trigger fires itself, directly or through others. */
export const isCircling = ({ circling }: Turn, team: Team, eventId: string): boolean =>
  circling.has(walkName(team, eventId));

interface StepDetails {
  sent?: Upload;
  isTriedAgain?: boolean;
}

export function stepOf(
  turn: Turn,
  team: Team,
  entry: StepEntry,
  action: Action,
  { sent, isTriedAgain = false }: StepDetails = {},
): Step {
  const trigger = triggerFor(turn, team, triggerIdOf(entry.eventId));
  return {
    turn,
    team,
    entry,
    action,
    settings: action.genericProperties,
    batch: batchFrom(action, turn.actions),
    quizMode: trigger?.genericProperties.eventQuizMode ?? false,
    isTriedAgain,
    sent,
  };
}

/** Logs once that a trigger was fired in vain, and why, however often it happened at once. */
export function logPassedOver(turn: Turn, team: Team, entry: StepEntry, reason: TextKey): void {
  const name = walkName(team, entry.eventId);
  if (turn.passedOver.has(name)) return;
  turn.passedOver.add(name);
  logStep({ turn, team, entry }, undefined, outcome({ message: i18n.__(reason, {}, team.teamLanguage) }));
}

function passOver(turn: Turn, team: Team, key: TriggerKey): void {
  const message = 'A trigger was fired while its chain ran: it is not entered twice';
  turn.effects.push({ do: 'note', message, details: { teamId: team._id, eventId: key.eventId } });
  const entry = findEntry(team.eventSteps, key);
  if (entry) logPassedOver(turn, team, entry, 'fired_before_its_end');
}

/** Fires a trigger once its own walk is over, from within which it was fired. */
export function fireAfterWalk(turn: Turn, team: Team, key: TriggerKey): void {
  const name = walkName(team, key.eventId);
  const walks = [...turn.underWay];
  for (const walk of walks.slice(walks.indexOf(name))) turn.circling.add(walk);
  if (turn.again.has(name)) passOver(turn, team, key);
  else turn.again.set(name, key);
}

/** Fires it again only where the team had a part in the walk, or was held up: other circles would never end. */
function fireAgain(turn: Turn, team: Team, name: string, hadPart: boolean): void {
  const key = turn.again.get(name);
  if (!key || key === 'has fired') return;
  turn.again.set(name, 'has fired');
  if (hadPart) turn.fire(team, key);
  else passOver(turn, team, key);
}

/** How many steps an action counts as. Some go through all that every team has, or reach many people. */
const weights: Partial<Record<ActionKind, number>> = {
  stopgame: 100,
  changeallvisibleinactive: 10,
  placeuserlatlng: 5,
  sendmessage: 20,
  sendchatmessage: 20,
  callwebhook: 20,
};

/** Whether a team may take one more step: triggers that fire each other in branches would never come to an end. */
function mayTakeStep({ taken, underWay, effects }: Turn, { _id: teamId }: Team, { _id, actionType }: Action): boolean {
  const steps = (taken.get(teamId) ?? 0) + (weights[actionType] ?? 1);
  const isEnough = steps > oneHappening.steps || underWay.size > oneHappening.withinEachOther;
  taken.set(teamId, isEnough ? Number.POSITIVE_INFINITY : steps);
  if (isEnough && Number.isFinite(steps)) {
    const message = 'One trigger set off more than a game can need: the rest is left out';
    effects.push({ do: 'note', message, details: { teamId, actionId: _id } });
  }
  return !isEnough;
}

/**
 * Carries out a trigger's actions from where the team stands, until one of them waits for the team or fails. The input
 * belongs to the first of them, as does a new try. Gives what came of the last one.
 */
export function walk(turn: Turn, team: Team, entry: StepEntry, input?: Input, isTriedAgain = false): Outcome {
  const name = walkName(team, entry.eventId);
  const passed = new Set<Action>();
  let last = outcome({ success: true });
  turn.underWay.add(name);
  for (let chainIndex = 0; last.success; chainIndex++) {
    const action = actionAt(turn, entry);
    // A chain that leads back into itself ends there.
    if (!action || passed.has(action)) {
      entry.actionId = null;
      break;
    }
    entry.actionId = action._id;
    if (!mayTakeStep(turn, team, action)) {
      last = outcome({ code: globals.CODE_ERROR });
      break;
    }
    const step = stepOf(turn, team, entry, action, {
      sent: chainIndex === 1 && input ? turn.upload : undefined,
      isTriedAgain: chainIndex === 0 && isTriedAgain,
    });
    last = playStep(step, chainIndex === 0 ? input : undefined, chainIndex);
    if (last.success) moveOn(entry, step.batch.at(-1)?.nextActions.default ?? null, step.batch.length);
    for (const one of step.batch) passed.add(one);
  }
  turn.underWay.delete(name);
  fireAgain(turn, team, name, input !== undefined || !last.success);
  return last.success ? { ...last, code: globals.NO_MORE_ACTIONS } : last;
}

/** A line for the live log. */
export function logStep(
  { turn, team, entry }: Pick<Step, 'turn' | 'team' | 'entry'>,
  data: AnswerData | undefined,
  validateStepResult: Outcome,
  chainIndex = 0,
): void {
  turn.effects.push({
    do: 'log step',
    item: {
      createdAt: new Date(turn.now),
      groupId: turn.group._id,
      teamId: team._id,
      eventId: entry.eventId,
      // The entry is copied as it is now: the walk changes it further.
      eventStep: { ...entry, userAction: entry.userAction && { ...entry.userAction } },
      data,
      validateStepResult,
      chainIndex,
    },
  });
}

/** One step with all that belongs to it: the live log, the notice to the team and what a quiz brings. */
export function playStep(step: Step, input: Input | undefined, chainIndex: number): Outcome {
  const { turn, team, entry } = step;
  const result = takeStep(step, input);
  if (step.isTriedAgain && result.code === globals.VALIDATION_FAILED) return result;
  logStep(step, input && ('verdict' in input ? input.verdict : input.answer), result, chainIndex);
  const isAsked = result.code === globals.INPUT_REQUIRED;
  const link = { link: 'open-inbox', linkId: writeTriggerKey(entry), openDirect: result.openDirect } as const;
  tell(turn, team, result, isAsked ? link : {});
  if (step.quizMode && result.success && !withoutReward.includes(result.code)) changeQuizProperties(step);
  return result;
}

/** Outcomes that bring no points: a quiz goes on after wrong answers and those that a game leader has yet to judge. */
const withoutReward: readonly number[] = [globals.WRONG_ANSWER, globals.APPROVAL_REQUIRED];

function takeStep(step: Step, input: Input | undefined): Outcome {
  const { action } = step;
  if (!isActionKind(action.actionType)) {
    return outcome({ type: 'error', code: globals.UNKNOWN_ACTION, message: `Unknown action ${action._id}` });
  }
  if (input && 'verdict' in input) return judgeByVerdict(step, input.verdict);
  if (inputOf(action) && !input) return fileAssignment(step);
  if (inputOf(action) === 'team' && !input?.answer.teamId) return passes('There is no other team to choose');
  return actionEffects[action.actionType](step, input?.answer ?? {});
}
