import { z } from 'zod';
import { oneAnswer } from '#allowances.ts';
import { anyNumber, flag, id, orNothing, text, wholeNumber } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { answers, operation, serverOperation } from '#platform/shared/operation.ts';
import { requireTeam } from '../access.ts';
import { lockGroup } from '../places/group-lock.ts';
import { appoint } from './appointments.ts';
import { languageCode } from './device-operations.ts';
import { startLimit } from './engine/time-limits.ts';
import type { AnswerData, Asking, Outcome, Verdict, Visit } from './progress.ts';
import { asPlay, type Team, Teams } from './teams.ts';

/** The trigger's id, followed by "---" and the placement for a copy that a team placed, or "_" and more for a review. */
const key = text(1, 200);
/** A phone that fires a trigger because of its position says so: players who fire it themselves mean it each time. */
const visit = z.object({
  phone: text(1, 50),
  stays: flag.optional(),
  wakes: text(1, 50).optional(),
  reportsAs: text(1, 50).optional(),
  cameAt: anyNumber.optional(),
}) satisfies z.ZodType<Visit>;
/** The trigger that a team fires. A button in the list of triggers says so, too: it counts only while it is open. */
const triggerKey = z.union([key, z.looseObject({ eventId: key, visit: visit.optional(), isInList: flag.optional() })]);

/** A countdown in minutes, or in seconds where the units say so. */
const timeout = orNothing(z.union([anyNumber, z.object({ timeout: orNothing(anyNumber), units: orNothing(text()) })]));
export type SentTimeout = z.output<typeof timeout>;
const visible = z.union([flag, anyNumber]);
const asking = z.object({ askedAt: anyNumber, try: anyNumber }).partial() satisfies z.ZodType<Asking>;

/** The fields that count when a team speaks, whatever else it sends. */
export const answerData = z
  .object({
    ...{ actionId: id, answer: text(0, oneAnswer), language: languageCode, targetEventId: id },
    ...{ photoId: id, videoId: id, teamId: id, confirm: flag, askedAt: anyNumber, givenAt: anyNumber },
  })
  .partial() satisfies z.ZodType<AnswerData>;

const verdict = answerData.extend({
  approved: flag,
  try: asking.shape.try,
  propertyAwardProperty: id.optional(),
  propertyAwardValue: anyNumber.optional(),
}) satisfies z.ZodType<Verdict>;

export interface TriggerCallResult {
  targetTeam: { _id: string; name: string };
  groupId: string;
  /** Empty when no step was taken. */
  result: Partial<Outcome>;
}

/** Every trigger enters play here: fired, answered or judged. Gives nothing for a group that is archived or gone. */
export const handleEventTriggered = serverOperation(
  'handleEventTriggered',
  [id, id, triggerKey, orNothing(z.union([verdict, answerData])), timeout, orNothing(visible), orNothing(flag)],
  answers<TriggerCallResult | null>(),
);

/** Fires a trigger for every team of a group, one shortly after the other. */
export const handleEventTriggeredBulk = serverOperation(
  'handleEventTriggeredBulk',
  [id, key, timeout, orNothing(visible)],
  answers<void>(),
  { stages: true },
);

export const startEventStepTimerForTeam = operation(
  'startEventStepTimerForTeam',
  [id, key, orNothing(id), wholeNumber(), orNothing(flag), orNothing(asking)],
  async (call, teamId, eventId, placementId, toldSeconds, isReview, opened) => {
    const refusal = [403, 'startEventStepTimerForTeam - unauthorized'] as const;
    const { groupId } = await requireTeam(call, teamId, ['group'], ...refusal);
    await lockGroup(groupId);
    const place = { eventId, ...(placementId && { placementId }), isReview: isReview ?? false };
    const start = (team: Team) => startLimit(team, place, toldSeconds, serverNow(), opened ?? {});
    const appointment = await Teams.update(teamId, start, asPlay);
    if (appointment) await appoint(groupId, appointment);
  },
);
