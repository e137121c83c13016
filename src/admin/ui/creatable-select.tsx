import { Group, Select, type SelectProps } from '@mantine/core';
import Plus from 'lucide-react/icons/plus';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import type { Option } from './multi-select.tsx';

interface CreatableSelectProps
  extends Pick<SelectProps, 'label' | 'description' | 'placeholder' | 'name' | 'error' | 'disabled' | 'clearable'> {
  options: readonly Option[];
  /** The value of an option, or the text of a new one. */
  value?: string;
  onChange(value: string | undefined): void;
}

const wordsOf = (text: string) =>
  ` ${text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()} `;

/** Whether a typed text is only a part of a word of some entry, as "Ber" is of "Berlin Mitte": it looks for that one. */
function isSearch(typed: string, options: readonly Pick<Option, 'label'>[]): boolean {
  const isIn = (text: string) => options.some(({ label }) => wordsOf(label).includes(text));
  return isIn(wordsOf(typed).trim()) && !isIn(wordsOf(typed));
}

/**
 * The entries with the one that a typed text means at the top: its own, whether it exists already or is new, unless it
 * looks for another.
 */
export function typedFirst<One extends Pick<Option, 'label'>>(
  typed: string,
  options: readonly One[],
  added: readonly One[],
): One[] {
  const meant = isSearch(typed, options) ? undefined : typed.trim().toLowerCase();
  const isMeant = ({ label }: One) => label.toLowerCase() === meant;
  return [...options, ...added].toSorted((a, b) => Number(isMeant(b)) - Number(isMeant(a)));
}

/** A list to pick one entry from, or to type a new one. */
export const CreatableSelect = observer(({ options, value, onChange, ...field }: CreatableSelectProps) => {
  const [typed, setTyped] = useState('');
  const isNew = (text: string | undefined) =>
    !!text && !options.some(option => option.value === text || option.label.toLowerCase() === text.toLowerCase());
  const added = [...new Set([typed.trim(), value])]
    .filter(text => text !== undefined && isNew(text))
    .map(text => ({ value: text ?? '', label: text ?? '' }));
  const shown = options.find(option => option.value === value)?.label ?? value ?? '';
  const isTyping = !!typed && typed !== shown;
  return (
    <Select
      {...field}
      // The first entry is marked, and taken with Enter or when somebody goes on to the next field.
      data={typedFirst(typed, options, added)}
      searchable
      allowDeselect={false}
      // A missing option can be typed, so nothing says that there is none.
      nothingFoundMessage=""
      searchValue={typed}
      onSearchChange={setTyped}
      selectFirstOptionOnChange={isTyping}
      autoSelectOnBlur={isTyping}
      renderOption={({ option }) => (
        <Group gap={6}>
          {isNew(option.value) && <Plus size={16} aria-hidden />}
          {option.label}
        </Group>
      )}
      value={value ?? null}
      onChange={chosen => onChange(chosen ?? undefined)}
    />
  );
});
