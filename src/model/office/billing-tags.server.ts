import { log } from '#platform/server/log.ts';
import { addToPartition, inPartition, outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { partitionsOf } from '../partitions.ts';
import { BillingTags } from './billing.ts';
import { billingTagOf } from './billing-tags.ts';

billingTagOf.serve(async (typed, customer, inherited = []) => {
  const tag = await BillingTags.findOne(typed);
  if (tag && (!customer || partitionsOf(tag).includes(customer))) return tag._id;
  if (inherited.includes(typed)) return '';
  if (tag && customer) {
    await addToPartition(BillingTags, tag._id, customer);
    return tag._id;
  }
  // A shared game brings the id of its owner's tag, which is no name.
  if (await outsidePartitions(() => BillingTags.count({ _id: typed }))) return '';
  const add = () => BillingTags.insert({ name: typed });
  const tagId = await (customer ? inPartition(customer, add) : add());
  log('Added BillingTag', { tagId });
  return tagId;
});
