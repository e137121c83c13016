import type { Action, ActionSettings } from '#model/content/actions.ts';
import type { Location } from '#model/places/locations.ts';
import { answerName } from '#model/play/engine/right-answers.ts';
import type { UserAction } from '#model/play/progress.ts';
import type { OpenCheck } from './open-validations.ts';

/** How often the team may answer in all. */
export function triesAllowed({ retryAllowed, retryLimit }: Pick<UserAction, 'retryAllowed' | 'retryLimit'>) {
  if (!retryAllowed) return 1;
  return typeof retryLimit === 'number' && retryLimit ? retryLimit + 1 : 'unlimited';
}

/** By what an answer is judged: its action may have been corrected since the team read it. */
export const rulesOf = (
  { userAction }: Pick<OpenCheck, 'userAction'>,
  actions: readonly Action[] = [],
): ActionSettings => actions.find(({ _id }) => _id === userAction._id)?.genericProperties ?? userAction;

/** Whether a rejection leaves the team where it is for good: this was its last try, and nothing follows in its place. */
export function endsChain(check: OpenCheck, { actions, events }: Pick<Location, 'actions' | 'events'>): boolean {
  const { userAction, eventId, review, data } = check;
  const rules = rulesOf(check, actions);
  const isFollowed = rules.errorMessageSetting === 'blank' && !!rules.errorEventId;
  const canBeginAgain = events.find(({ _id }) => _id === eventId)?.genericProperties.eventMultiUse;
  const tries = triesAllowed(rules);
  // The same wrong answer costs a try only once.
  if (data?.answer !== undefined && userAction.missedBy?.includes(answerName(data.answer))) return false;
  // What is judged beside a quiz holds nobody up.
  return !review && !isFollowed && !canBeginAgain && tries !== 'unlimited' && (userAction.try ?? 1) >= tries;
}

/** The time of an answer: the hour in local time and the day, "9:05 | 03-07". */
export function sentAt(seconds: number): string {
  const time = new Date(seconds * 1000);
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  const clock = `${time.getHours()}:${twoDigits(time.getMinutes())}`;
  return `${clock} | ${twoDigits(time.getDate())}-${twoDigits(time.getMonth() + 1)}`;
}
