import './sign-button.css';
import './language-picker.css';
import { observer } from 'mobx-react-lite';
import { globals } from '#core/globals.ts';
import { languageName, languageTag } from '#core/i18n/text-languages.ts';

interface LanguagePickerProps {
  /** Language codes, in the order of their flags. */
  languages: readonly string[];
  selected: readonly string[];
  /** Gets the code of a tapped flag. It shows as selected when `selected` names it. */
  onChange(language: string): void;
  /** How many flags have to stay selected. Without it a selected flag takes no taps. */
  min?: number;
  /** Languages in which texts are missing. */
  empty?: readonly string[];
}

/** A row of flags to choose a language. */
export const LanguagePicker = observer(
  ({ languages, selected, onChange, min = 0, empty = [] }: LanguagePickerProps) => (
    <div className="language-picker">
      {languages.map(language => {
        const isActive = selected.includes(language);
        const takesTaps = !isActive || (min > 0 && selected.length > min);
        return (
          <button
            key={language}
            type="button"
            className={`signButton lang ${isActive ? 'active' : ''} ${empty.includes(language) ? 'empty' : ''}`}
            aria-pressed={isActive}
            aria-label={languageName(language)}
            lang={languageTag(language)}
            onClick={() => takesTaps && onChange(language)}
          >
            <img src={globals.LANGUAGE_FLAG_ICONS[language]} alt="" />
          </button>
        );
      })}
    </div>
  ),
);
