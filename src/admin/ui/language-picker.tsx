import './language-picker.css';
import { observer } from 'mobx-react-lite';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { languageName } from '#core/i18n/text-languages.ts';

interface LanguageProps {
  slug: string;
  flagIcon?: string;
  active?: boolean;
  /** The language lacks texts or media. */
  empty?: boolean;
  onClick(): void;
}

const Language = observer(({ slug, flagIcon, active = false, empty = false, onClick }: LanguageProps) => {
  const language = languageName(slug);
  const name = empty ? i18n.__('admin_language_incomplete', { language }) : language;
  return (
    <li className={[active && 'active', empty && 'empty'].filter(Boolean).join(' ') || undefined}>
      <button type="button" aria-pressed={active} title={name} onClick={onClick}>
        <img src={flagIcon} alt={name} width="24" height="24" />
      </button>
    </li>
  );
});

interface LanguagePickerProps {
  languages: readonly string[] | undefined;
  /** The code of the chosen language, or of several. */
  selected: string | readonly string[];
  onChange(language: string): void;
  /** Chosen flags answer to a click only while more than these are chosen; without it never. */
  min?: number;
  /** Languages that still lack texts or media. */
  empty?: readonly string[];
}

/** A chosen flag answers only while enough others are chosen. */
export const answersClick = (language: string, chosen: readonly string[], min = 0): boolean =>
  !chosen.includes(language) || (min > 0 && chosen.length > min);

/** A row of flags: to choose languages, or the one whose texts are being edited. */
export const LanguagePicker = observer(({ languages = [], selected, onChange, min, empty }: LanguagePickerProps) => {
  const chosen = typeof selected === 'string' ? [selected] : selected;
  return (
    <ul className="flag-picker">
      {languages.map(language => (
        <Language
          key={language}
          slug={language}
          flagIcon={globals.LANGUAGE_FLAG_ICONS[language]}
          active={chosen.includes(language)}
          empty={empty?.includes(language)}
          onClick={() => answersClick(language, chosen, min) && onChange(language)}
        />
      ))}
    </ul>
  );
});
