import type { Answer } from '#model/play/answers.ts';

type Given = Pick<Answer, '_id' | 'answer' | 'teamId' | 'correct'>;

export interface AnswerRow extends Pick<Answer, '_id' | 'answer' | 'correct'> {
  /** The teams that gave the answer, in that order; a team that did so twice stands here twice. */
  teamIds: string[];
}

/** The answers to one question: equal texts together, and each photo or video for itself. */
export function answerRows(answers: readonly Given[], isMedia: boolean): AnswerRow[] {
  const rows = new Map<string, AnswerRow>();
  for (const { _id, answer, teamId, correct } of answers) {
    const known = rows.get(answer);
    if (known && !isMedia) {
      known.teamIds.push(teamId);
      known.correct ??= correct;
    } else rows.set(answer, { _id, answer, correct, teamIds: [teamId] });
  }
  return [...rows.values()];
}

export interface AttemptRow {
  /** The number of attempts; nothing for the teams that have not found the answer. */
  attempts?: number;
  teamIds: string[];
  /** The share of the teams that answered, with at most two decimals. */
  percentage: number;
}

/** How many attempts the teams needed for the right answer; at the end those that have not found it. */
export function attemptRows(answers: readonly Given[]): AttemptRow[] {
  const teams = new Map<string, { attempts: number; isDone: boolean }>();
  for (const { teamId, correct } of answers) {
    const team = teams.get(teamId);
    // A question that nobody judges leaves open whether an answer is right: then it counts as done.
    const isDone = (team?.isDone ?? correct !== false) || !!correct;
    teams.set(teamId, { attempts: (team?.attempts ?? 0) + 1, isDone });
  }
  const rows = new Map<number | undefined, string[]>();
  const missed: string[] = [];
  for (const [teamId, { attempts, isDone }] of teams) {
    if (!isDone) missed.push(teamId);
    else rows.set(attempts, [...(rows.get(attempts) ?? []), teamId]);
  }
  if (missed.length) rows.set(undefined, missed);
  return [...rows].map(([attempts, teamIds]) => ({
    attempts,
    teamIds,
    percentage: Math.round((teamIds.length / teams.size) * 10_000) / 100,
  }));
}
