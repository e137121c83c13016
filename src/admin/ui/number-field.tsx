import { TextInput, type TextInputProps } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { isUnreadable, type Typed, typedNumber, typedWholeNumber } from './typed-number.ts';

interface NumberFieldProps extends Omit<TextInputProps, 'value' | 'defaultValue' | 'onChange'> {
  value?: Typed;
  onChange?(value: Typed): void;
  /** The field takes parts of a whole, too. */
  withParts?: boolean;
}

/**
 * The field for every number of the office. A text that can't be read, or in two ways, stays as it was typed, and no
 * office form is sent with it. A stored number counts as it is.
 */
export const NumberField = observer(({ value = '', onChange, withParts, error, ...input }: NumberFieldProps) => {
  const element = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState('');
  const read = (text: string): Typed => (withParts ? typedNumber : typedWholeNumber)(text) ?? text.trim();
  const isWrong = typeof value === 'string' && isUnreadable(read(value));
  const why = isWrong ? i18n.__(withParts ? 'admin_error_number' : 'admin_error_numeric') : '';
  useEffect(() => void element.current?.setCustomValidity(why), [why]);
  return (
    <TextInput
      {...input}
      ref={element}
      inputMode={withParts ? 'decimal' : 'numeric'}
      autoComplete="off"
      // "1." is 1 while more is being typed.
      value={read(typed) === value ? typed : String(value)}
      error={error || why}
      onChange={({ currentTarget }) => {
        setTyped(currentTarget.value);
        onChange?.(read(currentTarget.value));
      }}
    />
  );
});
