import type { StepEntry } from '../progress.ts';

/** Milliseconds in which the phones of a team come to a place one after the other, as their positions tell. */
export const arrivalTogether = 60_000;

type Arrival = NonNullable<StepEntry['visit']>;

/** Phones that share a visit, beside the one with which it began: more than a team has. */
const mostTogether = 20;

/** Whether the phone has come to the place at this visit. When it comes from outside again, its team has left. */
export const hasCome = ({ phone: first, others = [] }: Arrival, phone: string): boolean =>
  first === phone || others.includes(phone);

/** Notes a phone that comes to the others. */
export function join(visit: Arrival, phone: string): void {
  if (!hasCome(visit, phone)) visit.others = [...(visit.others ?? []), phone].slice(-mostTogether);
}
