/*
 * Renders an input with its caption and, when there is an error, a message below it. One generated
 * id links all three, so that a screen reader reads the error with the field.
 */
import './field.css';
import { observer } from 'mobx-react-lite';
import { type InputHTMLAttributes, type ReactNode, useId } from 'react';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { useTheme } from './theme.ts';

/**
 * Other input attributes pass through to the element, except that `style` and the two error
 * attributes are set after them and win.
 */
interface TextFieldProps extends InputHTMLAttributes<HTMLInputElement> {
  label: ReactNode;
  /** The fault in the value. */
  error?: ReactNode;
}

/** A captioned line of text. */
export const TextField = observer(({ label, error, className = '', ...input }: TextFieldProps) => {
  // The message's id is derived from this one and is referred to only while the message exists.
  const id = useId();
  const theme = useTheme();
  return (
    <div className={`playerField ${className}`}>
      <label htmlFor={id}>{label}</label>
      <input
        id={id}
        {...input}
        style={themeProvider.inputField(theme)}
        aria-invalid={!!error}
        aria-describedby={error ? `${id}-error` : undefined}
      />
      {error && <ErrorMessage id={`${id}-error`}>{error}</ErrorMessage>}
    </div>
  );
});

/** An error in the theme's colours for it. */
export const ErrorMessage = observer(({ id, children }: { id?: string; children: ReactNode }) => (
  <p id={id} className="errorMessage" style={themeProvider.errorMessage(useTheme())} role="alert">
    {children}
  </p>
));
