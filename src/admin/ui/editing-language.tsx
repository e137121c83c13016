import { observer } from 'mobx-react-lite';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { LanguagePicker } from './language-picker.tsx';

interface EditingLanguageProps {
  languages: readonly string[];
  /** Those that still lack texts. */
  empty?: readonly string[];
}

/** Chooses the language whose texts the forms show. */
export const EditingLanguage = observer(({ languages, empty }: EditingLanguageProps) => (
  <LanguagePicker
    languages={languages}
    selected={clientState.get(editingLang) ?? ''}
    empty={empty}
    rightAlign
    onChange={language => clientState.set(editingLang, language)}
  />
));
