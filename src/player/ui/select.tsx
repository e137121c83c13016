/*
 * Ties a caption to a native select through a generated id and hands its caller the chosen value
 * instead of the event.
 */
import './field.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, type SelectHTMLAttributes, useId } from 'react';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { useTheme } from './theme.ts';

/**
 * The inherited `onChange` takes an event, which doesn't fit a handler for a string, so it is left
 * out here and declared anew.
 */
interface SelectProps extends Omit<SelectHTMLAttributes<HTMLSelectElement>, 'onChange'> {
  label: ReactNode;
  /**
   * Each `value` is also the React key, so it must be unique.
   */
  options: readonly { value: string; label: string }[];
  onChange(value: string): void;
}

/** One choice out of a few, by the phone's own list. */
export const Select = observer(({ label, options, onChange, className = '', ...select }: SelectProps) => {
  const id = useId();
  return (
    <div className={`playerField ${className}`}>
      <label htmlFor={id}>{label}</label>
      <select
        id={id}
        {...select}
        style={themeProvider.inputField(useTheme())}
        onChange={event => onChange(event.currentTarget.value)}
      >
        {options.map(option => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        ))}
      </select>
    </div>
  );
});
