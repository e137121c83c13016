import { homeOf, type PartitionedDocument, partitionsOf, TrovelRoot } from '#model/partitions.ts';

type Held = Pick<PartitionedDocument, '_groupId'>;

/**
 * Tells which themes and billing tags a form offers for a record. The staff hold those of all customers: for a customer's
 * record they are offered that customer's and the operator's own. Others hold no more than they may choose from.
 */
export function offeredFor(record: Held | undefined): (one: Held) => boolean {
  const customer = record && homeOf(record);
  if (!customer || customer === TrovelRoot) return () => true;
  return one => {
    const home = homeOf(one);
    return !home || home === TrovelRoot || partitionsOf(one).includes(customer);
  };
}
