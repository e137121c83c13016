import './search-select.css';
import { observer } from 'mobx-react-lite';
import { type KeyboardEvent, type ReactNode, useId, useState } from 'react';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { matchingOptions, type Option } from './matching-options.ts';
import { TextField } from './text-field.tsx';
import { useTheme } from './theme.ts';

interface SearchSelectProps {
  label: ReactNode;
  placeholder?: string;
  options: readonly Option[];
  /** Takes the place of the list when nothing matches. */
  noResults: ReactNode;
  autoFocus?: boolean;
  /** Gets the chosen value; nothing when the player goes on typing. */
  onChoose(value: string | undefined): void;
}

/** One choice out of many, found by typing a part of its name. */
export const SearchSelect = observer(({ options, noResults, onChoose, ...field }: SearchSelectProps) => {
  const id = useId();
  const theme = useTheme();
  const [typed, setTyped] = useState('');
  const [active, setActive] = useState(0);
  const [chosen, setChosen] = useState<string>();
  const found = matchingOptions(options, typed);

  const choose = ({ value, label }: Option) => {
    setTyped(label);
    setChosen(value);
    onChoose(value);
  };
  const keyPressed = (event: KeyboardEvent) => {
    const steps: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 };
    const step = steps[event.key];
    const option = found[active];
    if (step) setActive(Math.min(Math.max(active + step, 0), found.length - 1));
    else if (event.key === 'Enter' && option) choose(option);
    else return;
    event.preventDefault();
  };

  return (
    <div className="searchSelect">
      <TextField
        {...field}
        role="combobox"
        autoComplete="off"
        aria-expanded={!chosen}
        aria-controls={id}
        aria-activedescendant={found[active] && !chosen ? `${id}-${active}` : undefined}
        value={typed}
        onChange={event => {
          setTyped(event.currentTarget.value);
          setActive(0);
          setChosen(undefined);
          onChoose(undefined);
        }}
        onKeyDown={keyPressed}
      />
      {found.length === 0 && noResults}
      {!chosen && (
        <div id={id} role="listbox" className="options">
          {found.map((option, i) => (
            // biome-ignore lint/a11y/useFocusableInteractive: the field keeps the focus and names the active option.
            // biome-ignore lint/a11y/useKeyWithClickEvents: its keys are heard by the field.
            <div
              key={option.value}
              id={`${id}-${i}`}
              role="option"
              aria-selected={i === active}
              style={themeProvider.teamItem(theme)}
              onClick={() => choose(option)}
            >
              {option.label}
            </div>
          ))}
        </div>
      )}
    </div>
  );
});
