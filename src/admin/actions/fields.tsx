import { Group, Select, Switch, Text, TextInput } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { TranslatedInput } from '#admin/ui/translated-input.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { Texts } from '#core/languages.ts';
import { matchesPattern, type PatternName } from '#core/patterns.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { type ActionEditor, useActionEditor, useField } from './action-editor.ts';
import type { PlaceOf } from './action-values.ts';

/** A text by its key, or one that has to be put together. */
export type Label = TextKey | (() => string);

const textOf = (label: Label): string => (typeof label === 'string' ? i18n.__(label) : label());

interface FieldProps<Name> {
  name: Name;
  label: Label;
  help?: TextKey;
}

/** The text of a field in the language that is edited. */
export const writtenText = (form: ActionEditor['form'], name: PlaceOf<Texts>): string =>
  (form.getInputProps(name).value as Texts | undefined)?.[clientState.get(editingLang) ?? '']?.trim() ?? '';

interface TextsFieldProps extends FieldProps<PlaceOf<Texts>> {
  placeholder?: string;
  long?: boolean;
  maxLength?: number;
  disabled?: boolean;
  /** The field stands in a table whose head has the label. */
  isInTable?: boolean;
  /** The fault to tell when the text is missing in the language that shows. */
  required?: TextKey;
  /** The form of the text, and the fault to tell when it has another. */
  pattern?: readonly [PatternName, error: TextKey];
}

/** A text in each language of the game. */
export const TextsField = observer((props: TextsFieldProps) => {
  const { name, label, help, placeholder, required, pattern, disabled, isInTable, ...input } = props;
  const { form } = useActionEditor();
  const written = writtenText(form, name);
  const error = written ? pattern && !matchesPattern(pattern[0], written) && pattern[1] : required;
  const field = useField(name, error && i18n.__(error));
  return (
    <TranslatedInput
      {...field}
      {...input}
      disabled={disabled || field.disabled}
      {...(isInTable ? { 'aria-label': textOf(label) } : { label: textOf(label) })}
      description={help && i18n.__(help)}
      placeholder={placeholder ?? textOf(label)}
      required={!!required}
    />
  );
});

/** Something that is on or off. */
export const Flag = observer(({ name, label, help }: FieldProps<PlaceOf<boolean>>) => {
  const { form, isReadOnly } = useActionEditor();
  return (
    <Switch
      {...form.getInputProps(name, { type: 'checkbox' })}
      label={textOf(label)}
      description={help && i18n.__(help)}
      disabled={isReadOnly}
    />
  );
});

/** A value and what it is called; numbers and flags stay what they are. */
export type Option = readonly [value: string | number | boolean, label: Label, isDisabled?: boolean];

export const yesOrNo: readonly Option[] = [
  [true, 'admin_yes'],
  [false, 'admin_no'],
];

interface ChoiceProps extends FieldProps<PlaceOf<string | number | boolean>> {
  options: readonly Option[];
  required?: boolean;
  disabled?: boolean;
  /** The value that shows for an older action without one, or with one that is no longer offered. */
  otherwise?: Option[0];
  /** Hears of the chosen value, too. */
  onChosen?(value: Option[0] | undefined): void;
}

/** One of a few values. */
export const Choice = observer((props: ChoiceProps) => {
  const { name, label, help, options, required, disabled, otherwise, onChosen } = props;
  const { value, onChange, ...field } = useField(name);
  const shown = options.some(([offered]) => String(offered) === String(value)) ? value : otherwise;
  const choose = (chosen: string | null) => {
    const option = options.find(([value]) => String(value) === chosen);
    onChange(option?.[0]);
    onChosen?.(option?.[0]);
  };
  return (
    <Select
      {...field}
      label={textOf(label)}
      description={help && i18n.__(help)}
      required={required}
      disabled={disabled || field.disabled}
      allowDeselect={false}
      data={options.map(option => ({ value: String(option[0]), label: textOf(option[1]), disabled: option[2] }))}
      value={shown === undefined ? null : String(shown)}
      onChange={choose}
    />
  );
});

interface TypedFieldProps extends FieldProps<PlaceOf<string | number | boolean>> {
  placeholder?: TextKey;
  required?: boolean;
  maxLength?: number;
  /** The form of the text, by its name. */
  pattern?: PatternName;
  /** The highest number. */
  max?: number;
  /** The value makes no sense beside the other fields. */
  isRefused?: boolean;
  error: Label;
}

/** A text or number that is the same in all languages. `name` may be a path, such as "propertyAwardRange.min". */
export const TypedField = observer((props: TypedFieldProps) => {
  const { name, label, help, placeholder, required, maxLength, pattern, isRefused, error } = props;
  const { max = Number.POSITIVE_INFINITY } = props;
  const { form } = useActionEditor();
  const typed = String(form.getInputProps(name).value ?? '').trim();
  const isWrong = typed ? (!!pattern && !matchesPattern(pattern, typed)) || Number(typed) > max || isRefused : required;
  const field = useField(name, isWrong && textOf(error));
  return (
    <TextInput
      {...field}
      value={field.value ?? ''}
      label={textOf(label)}
      description={help && i18n.__(help)}
      placeholder={textOf(placeholder ?? label)}
      required={required}
      maxLength={maxLength}
      inputMode={pattern === 'integer' ? 'numeric' : undefined}
    />
  );
});

/** Fields side by side where there is room. */
export const Row = observer(({ children }: { children: ReactNode }) => (
  <Group align="start" grow preventGrowOverflow={false}>
    {children}
  </Group>
));

/** Names a group of fields below it. */
export const Caption = observer(({ text }: { text: TextKey }) => (
  <Text fz="sm" fw={600} mt="xs">
    {i18n.__(text)}
  </Text>
));
