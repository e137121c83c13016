import './pin-field.css';
import { observer } from 'mobx-react-lite';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { type Cells, eraseFrom, isFull, typeInto } from './pin-cells.ts';
import { useTheme } from './theme.ts';

/** The characters that a cell takes, by the kind of code. */
const kinds = {
  digits: { accepts: (character: string) => /^\d$/.test(character), inputMode: 'numeric', isUpperCase: false },
  code: { accepts: (character: string) => /^[a-z\d]$/i.test(character), inputMode: 'text', isUpperCase: true },
  any: { accepts: () => true, inputMode: 'text', isUpperCase: false },
} as const;

/** Milliseconds before a corrected code counts: people may correct another cell, and a wrong code counts as a guess. */
const millisecondsToCorrect = 1000;

interface PinFieldProps {
  /** The name of the code, for people who can't see the cells. */
  label: string;
  length: number;
  kind?: keyof typeof kinds;
  /** The code with which the field begins. To empty it, give it another `key`. */
  initial?: string;
  isWrong?: boolean;
  disabled?: boolean;
  autoFocus?: boolean;
  /** Gets the code as far as it is there. */
  onChange?(code: string): void;
  /** Gets the code when the last cell is filled, and a little after a full row was corrected. */
  onFilled?(code: string): void;
}

/** A row of cells for a code, one character each. */
export const PinField = observer(
  ({ label, length, kind = 'digits', initial = '', isWrong, ...field }: PinFieldProps) => {
    const { accepts, inputMode, isUpperCase } = kinds[kind];
    const theme = useTheme();
    const row = useRef<HTMLFieldSetElement>(null);
    const [cells, setCells] = useState<Cells>(() => ({
      values: Array.from({ length }, (_, i) => initial[i] ?? ''),
      at: 0,
    }));

    const focusOn = (at: number) => row.current?.querySelectorAll('input')[at]?.focus();
    // biome-ignore lint/correctness/useExhaustiveDependencies: only when it is first shown.
    useEffect(() => {
      if (field.autoFocus) focusOn(0);
    }, []);

    const correction = useRef<ReturnType<typeof setTimeout>>(undefined);
    useEffect(() => () => clearTimeout(correction.current), []);

    const take = (next: Cells) => {
      setCells(next);
      focusOn(next.at);
      const code = next.values.join('');
      if (code === cells.values.join('')) return;
      clearTimeout(correction.current);
      field.onChange?.(code);
      if (!isFull(next)) return;
      if (isFull(cells)) correction.current = setTimeout(() => field.onFilled?.(code), millisecondsToCorrect);
      else field.onFilled?.(code);
    };
    const type = (at: number, typed: string) =>
      take(typeInto({ ...cells, at }, isUpperCase ? typed.toUpperCase() : typed, accepts));

    const keyPressed = (event: KeyboardEvent, at: number) => {
      const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 };
      const step = steps[event.key];
      if (step) focusOn(at + step);
      else if (event.key === 'Backspace' || event.key === 'Delete') take(eraseFrom({ ...cells, at }));
      else return;
      event.preventDefault();
    };

    const look = isWrong ? themeProvider.errorMessage(theme) : themeProvider.inputField(theme);
    return (
      <fieldset ref={row} className="pinField" aria-label={label} disabled={field.disabled}>
        {cells.values.map((value, at) => (
          <input
            // biome-ignore lint/suspicious/noArrayIndexKey: a cell is its place.
            key={at}
            aria-label={`${label} ${at + 1}`}
            aria-invalid={isWrong || (cells.isRefused && cells.at === at)}
            style={look}
            inputMode={inputMode}
            autoComplete="off"
            autoCapitalize={isUpperCase ? 'characters' : 'none'}
            value={value}
            onFocus={event => event.currentTarget.select()}
            onKeyDown={event => keyPressed(event, at)}
            onPaste={event => {
              event.preventDefault();
              type(at, event.clipboardData.getData('text'));
            }}
            // A typed character counts also where the same one stands already.
            onInput={({ currentTarget: { value: typed } }) => typed && typed === value && type(at, typed)}
            onChange={({ currentTarget: { value: typed } }) => {
              // Some keyboards tell of no keys, and the cell's old character may stand beside the new one.
              if (typed) type(at, typed.length > 1 ? typed.replace(value, '') : typed);
              else take(eraseFrom({ ...cells, at }));
            }}
          />
        ))}
      </fieldset>
    );
  },
);
