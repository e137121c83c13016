import { observer } from 'mobx-react-lite';
import { type ComponentProps, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { BillingTags } from '#model/office/billing.ts';
import type { PartitionedDocument } from '#model/partitions.ts';
import { CreatableSelect } from './creatable-select.tsx';
import { offeredFor } from './offered-for.ts';

interface BillingTagSelectProps
  extends Omit<ComponentProps<typeof CreatableSelect>, 'label' | 'description' | 'options'> {
  /** The record that gets the tag, or one of the same customer. */
  of: PartitionedDocument | undefined;
}

/** Whether a text is an id: nobody types such a name. */
const isDrawn = (text: string) => /^[A-Za-z0-9]{17}$/.test(text) && /[A-Z0-9].*[A-Z0-9]/.test(text);

/**
 * The billing tag of a record: one of the customer's, or a new one of which the value is the name. That of another
 * customer, who has shared or exported the game, shows as none.
 */
export const BillingTagSelect = observer(({ of: record, value, onChange, ...field }: BillingTagSelectProps) => {
  const [chosen, setChosen] = useState<string>();
  const isOffered = offeredFor(record);
  const options = BillingTags.live
    .find({}, { sort: { name: 1 } })
    .filter(tag => tag._id === value || isOffered(tag))
    .map(({ _id, name }) => ({ value: _id, label: name }));
  const isKnown = value === undefined || value === chosen || options.some(option => option.value === value);
  return (
    <CreatableSelect
      label={i18n.__('admin_billing_tag')}
      description={i18n.__('admin_billing_tag_help')}
      options={options}
      value={isKnown || !isDrawn(value) ? value : undefined}
      onChange={tag => {
        setChosen(tag);
        onChange(tag);
      }}
      {...field}
    />
  );
});
