import { serverWork } from '#platform/shared/server-work.ts';
import type { Location } from '../places/locations.ts';

type Inherited = readonly (string | null | undefined)[];

/**
 * The id of the billing tag for what a form holds: the id of a tag, or the name of a new one. When the staff save a
 * customer's record, they name the partition of that customer, who gets the tag. `inherited` are the tags of what the
 * record is made from, with which forms begin: they are ids, and count only where they are the customer's own. Another
 * customer's tag becomes an empty text.
 */
export const billingTagOf = serverWork<[typed: string, customer?: string, inherited?: Inherited], string>(
  'billingTagOf',
);

/**
 * The tag that a record stores for what its form holds: the one that it has already stays. While the server hasn't answered,
 * a page shows what was typed.
 */
export async function tagToStore<Typed extends string | null | undefined>(
  typed: Typed,
  { stored, customer, inherited }: { stored?: string | null; customer?: string; inherited?: Inherited },
): Promise<Typed | string> {
  return !typed || typed === stored ? typed : ((await billingTagOf(typed, customer, inherited)) ?? typed);
}

/** The tags that a placed game hands on to its groups. */
export const tagsOf = ({ gameBillingTag, genericProperties }: Location) => [
  gameBillingTag,
  genericProperties.gameTypeBillingTag,
];

/** The settings of a game for its copy, without another customer's tag. */
export async function withOwnTag<S extends { gameTypeBillingTag?: string }>(settings: S): Promise<S> {
  const { gameTypeBillingTag: tag, ...others } = settings;
  return tag && (await billingTagOf(tag, undefined, [tag])) === '' ? (others as S) : settings;
}
