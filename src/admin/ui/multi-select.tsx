import { type ComboboxItem, MultiSelect as KitSelect, type MultiSelectProps as KitSelectProps } from '@mantine/core';
import { useUncontrolled } from '@mantine/hooks';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';

export interface Option {
  label: string;
  /** The stored value, without a comma. */
  value: string;
  /** The option can be neither chosen nor removed. */
  disabled?: boolean;
}

/** The value that stands for every option. */
const all = 'all';

/** The chosen values: every single option is the same as all of them. */
export const chosenOf = (values: readonly string[], options: readonly Option[], selectAll = false): string[] =>
  selectAll && (values.includes(all) || (options.length > 0 && options.every(({ value }) => values.includes(value))))
    ? [all]
    : [...values];

interface MultiSelectProps
  extends Pick<KitSelectProps, 'label' | 'description' | 'placeholder' | 'required' | 'error'> {
  /** The field that carries the choice in a form: the values between commas, or "all". */
  name: string;
  options: readonly Option[];
  /** The values chosen now; give `defaultValue` instead to leave them to the field. */
  value?: readonly string[];
  defaultValue?: readonly string[];
  /** Gets `['all']` for every option. */
  onChange?(values: string[]): void;
  selectAll?: boolean;
  selectAllLabel?: string;
  /** The most options that can be chosen, where not all can be. */
  maxOptions?: number;
  disabled?: boolean;
  clearable?: boolean;
}

/** A list to pick several entries from. */
export const MultiSelect = observer((props: MultiSelectProps) => {
  const { options, value, defaultValue, onChange, selectAll, selectAllLabel = '', maxOptions, ...field } = props;
  const [values, setValues] = useUncontrolled<readonly string[]>({
    value,
    defaultValue,
    finalValue: [],
    onChange: changed => onChange?.([...changed]),
  });
  const chosen = chosenOf(values, options, selectAll);

  const offer = (rest: ComboboxItem[]) => {
    if (selectAll) return chosen.includes(all) ? [] : rest;
    if (maxOptions === undefined || chosen.length < maxOptions) return rest;
    return [{ value: 'max', label: i18n.__('admin_select_max_reached', { maxOptions }), disabled: true }];
  };
  return (
    <KitSelect
      {...field}
      data={[...(selectAll ? [{ value: all, label: selectAllLabel }] : []), ...options]}
      filter={({ options: rest }) => offer(rest as ComboboxItem[])}
      hidePickedOptions
      value={chosen}
      onChange={changed => setValues(chosenOf(changed, options, selectAll))}
    />
  );
});
