import './pin-field.css';
import { observer } from 'mobx-react-lite';
import { type FormEvent, type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { type LanguageCode, languageTag } from '#core/i18n/text-languages.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { type Cells, eraseFrom, isFull, typedBeside, typeInto } from './pin-cells.ts';
import { useTheme } from './theme.ts';

/** The characters that a cell takes, by the kind of code. */
const kinds = {
  digits: { accepts: (character: string) => /^\d$/.test(character), inputMode: 'numeric', isUpperCase: false },
  code: { accepts: (character: string) => /^[a-z\d]$/i.test(character), inputMode: 'text', isUpperCase: true },
  any: { accepts: () => true, inputMode: 'text', isUpperCase: false },
} as const;

/**
 * Whether what a keyboard puts together may still become another sign: "ch" is on its way to "长", and an accent to its
 * letter. Phones put words of all languages together, but letters of the others stay as they are typed.
 */
const isOnItsWay = (text: string, language: LanguageCode) =>
  /^(zh|ja|ko|vi)\b/.test(languageTag(language)) || !/[\p{L}\p{N}]/u.test(text);

/** Milliseconds before a corrected code counts: people may correct another cell, and a wrong code counts as a guess. */
const millisecondsToCorrect = 1000;

interface PinFieldProps {
  /** The name of the code, for people who can't see the cells. */
  label: string;
  length: number;
  kind?: keyof typeof kinds;
  /** The language of a code that is a word. */
  language?: LanguageCode;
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
  ({ label, length, kind = 'digits', language = '', initial = '', isWrong, ...field }: PinFieldProps) => {
    const { accepts, inputMode, isUpperCase } = kinds[kind];
    const theme = useTheme();
    const row = useRef<HTMLFieldSetElement>(null);
    const [cells, setCells] = useState<Cells>(() => ({
      values: Array.from({ length }, (_, i) => initial[i] ?? ''),
      at: 0,
    }));

    /** A sign that takes several keys, until it is there. */
    const [composed, setComposed] = useState<{ at: number; text: string }>();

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

    const write = (at: number, typed: string) => {
      if (typed) type(at, typed);
      else if (cells.values[at]) take(eraseFrom({ ...cells, at }));
    };
    const written = ({ currentTarget: { value: text }, nativeEvent }: FormEvent<HTMLInputElement>, at: number) => {
      const value = cells.values[at] ?? '';
      const isComposing = nativeEvent instanceof InputEvent && nativeEvent.isComposing;
      if (composed || (kind === 'any' && isComposing && isOnItsWay(text, language))) {
        setComposed({ at, text });
        // Letters may be the whole code already, which its keyboard ends only when something else is tapped.
        field.onChange?.(cells.values.with(at, text).join(''));
        return;
      }
      write(at, typedBeside(value, text));
    };
    const composedTo = (cell: HTMLInputElement, at: number) => {
      if (!composed) return;
      // Some browsers tell once more of the text after its end.
      setTimeout(() => {
        setComposed(undefined);
        field.onChange?.(cells.values.join(''));
        write(at, cell.value);
      });
    };

    const keyPressed = (event: KeyboardEvent, at: number) => {
      if (composed) return;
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
            value={composed?.at === at ? composed.text : value}
            onFocus={event => event.currentTarget.select()}
            onKeyDown={event => keyPressed(event, at)}
            onPaste={event => {
              event.preventDefault();
              type(at, event.clipboardData.getData('text'));
            }}
            // A typed character counts also where the same one stands already.
            onInput={event => event.currentTarget.value === value && written(event, at)}
            onChange={event => written(event, at)}
            onCompositionEnd={event => composedTo(event.currentTarget, at)}
          />
        ))}
      </fieldset>
    );
  },
);
