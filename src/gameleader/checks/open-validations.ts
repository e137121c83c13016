import type { StepEntry, UserAction } from '#model/play/progress.ts';
import type { Team } from '#model/play/teams.ts';
import { writeTriggerKey } from '#model/play/trigger-key.ts';

/** An answer that waits for the game leader's verdict. */
export interface OpenCheck extends StepEntry {
  userAction: UserAction;
  teamId: string;
  teamName: string;
  /** The answer comes from the team's reviews. */
  review?: true;
}

/** Names a check in the address of its page: a placed copy of a trigger has its own. */
export const keyOf = ({ eventId, placementId }: OpenCheck): string => writeTriggerKey({ eventId, placementId });

type CheckedTeam = Pick<Team, '_id' | 'teamName' | 'eventSteps' | 'reviewSteps'>;

const isOpen = (entry: StepEntry): entry is StepEntry & { userAction: UserAction } =>
  !!entry.userAction?.actionType && entry.userAction.status === 'pending';

/** Since when an answer waits. Of those from an earlier version it is only known when they were asked for. */
export const sinceWhen = ({ answeredAt, timestamp }: UserAction) => answeredAt ?? timestamp;

const order = ({ userAction }: OpenCheck) => sinceWhen(userAction) ?? Number.POSITIVE_INFINITY;

/** The open answers of each team by its record: cards aren't drawn again when other teams do something. */
const known = new WeakMap<CheckedTeam, readonly OpenCheck[]>();

function openChecksOf(team: CheckedTeam): readonly OpenCheck[] {
  const { _id: teamId, teamName, eventSteps = [], reviewSteps = [] } = team;
  const open = known.get(team) ?? [
    ...eventSteps.filter(isOpen).map(entry => ({ ...entry, teamId, teamName })),
    ...reviewSteps.filter(isOpen).map(entry => ({ ...entry, teamId, teamName, review: true as const })),
  ];
  known.set(team, open);
  return open;
}

/** Every answer of the teams that waits for a verdict, the oldest first. */
export function openValidations(teams: readonly CheckedTeam[]): OpenCheck[] {
  const open = teams.flatMap(openChecksOf);
  return open.sort((a, b) => (order(a) === order(b) ? 0 : order(a) - order(b)));
}
