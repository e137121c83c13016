import { addToPartition, inPartition, outsidePartitions, partitionOf } from '#platform/server/binding.ts';
import { log } from '#platform/server/log.ts';
import { BillingTags } from './billing.ts';
import { billingTagOf } from './billing-tags.ts';

billingTagOf.serve(async (typed, owner) => {
  const partition = owner && (await partitionOf(owner));
  const tag = await BillingTags.findOne(typed);
  if (tag) {
    if (partition) await addToPartition(BillingTags, tag._id, partition);
    return tag._id;
  }
  // A shared game brings the id of its owner's tag, which is no name.
  if (await outsidePartitions(() => BillingTags.count({ _id: typed }))) return typed;
  const add = () => BillingTags.insert({ name: typed });
  const tagId = await (partition ? inPartition(partition, add) : add());
  log('Added BillingTag', { name: typed, tagId });
  return tagId;
});
