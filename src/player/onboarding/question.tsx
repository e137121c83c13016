import '../ui/field.css';
import { observer } from 'mobx-react-lite';
import { type ComponentProps, type FormEvent, type ReactNode, useEffect, useId, useRef } from 'react';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { Button } from '../ui/button.tsx';
import { MessageLine } from '../ui/message-line.tsx';
import { useTheme } from '../ui/theme.ts';

interface QuestionProps extends Omit<ComponentProps<'input'>, 'onChange'> {
  question: string;
  /** More about the question, in small print. */
  note?: ReactNode;
  error?: ReactNode;
  /** The text of the button that goes on; without one there is nothing to go on with yet. */
  confirm?: string | false;
  onChange(typed: string): void;
  /** Called by the button or the Enter key. */
  onConfirm(): void;
}

/** One question at a time, with the field for its answer. */
export const Question = observer(({ question, note, error, confirm, onChange, onConfirm, ...input }: QuestionProps) => {
  const id = useId();
  const theme = useTheme();
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => void field.current?.focus(), []);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    onConfirm();
  };
  return (
    <form className="playerField question" noValidate onSubmit={submit} style={themeProvider.generalText(theme)}>
      <h1 className="asked">
        <label htmlFor={id}>{question}</label>
      </h1>
      {note && <small>{note}</small>}
      <MessageLine>{error}</MessageLine>
      <input
        autoComplete="off"
        {...input}
        ref={field}
        id={id}
        aria-invalid={!!error}
        style={themeProvider.inputField(theme)}
        onChange={event => onChange(event.currentTarget.value)}
      />
      {confirm && <Button type="submit">{confirm}</Button>}
    </form>
  );
});
