import { observer } from 'mobx-react-lite';
import type { ComponentProps } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { BillingTags } from '#model/office/billing.ts';
import { CreatableSelect } from './creatable-select.tsx';

type BillingTagSelectProps = Omit<ComponentProps<typeof CreatableSelect>, 'label' | 'description' | 'options'>;

/** The billing tag of a record: one of the customer's, or a new one of which the value is the name. */
export const BillingTagSelect = observer((field: BillingTagSelectProps) => (
  <CreatableSelect
    label={i18n.__('admin_billing_tag')}
    description={i18n.__('admin_billing_tag_help')}
    options={BillingTags.live.find({}, { sort: { name: 1 } }).map(({ _id, name }) => ({ value: _id, label: name }))}
    {...field}
  />
));
