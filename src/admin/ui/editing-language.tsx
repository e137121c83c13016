/*
 * Reads and sets the editing language in the shared client state, so a choice made here reaches
 * whatever else reads that state.
 */
import { Box, Group } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { LanguagePicker } from './language-picker.tsx';
import { Quiet } from './quiet.tsx';

interface EditingLanguageProps {
  languages: readonly string[];
  /** The languages that still lack texts. */
  empty?: readonly string[];
}

/** Chooses the language whose texts the forms show, where there is a choice. */
export const EditingLanguage = observer(({ languages, empty }: EditingLanguageProps) => {
  const language = clientState.get(editingLang) ?? '';
  // Nothing shows for an empty list or when the selected language is the only one. A single
  // language that isn't selected still shows, as otherwise nobody could switch to it here.
  if (languages.every(one => one === language)) return null;
  return (
    <Group gap="xs" justify="flex-end" wrap="nowrap">
      <Box flex="none">
        <Quiet>{i18n.__('admin_editing_language')}</Quiet>
      </Box>
      <LanguagePicker
        languages={languages}
        selected={language}
        empty={empty}
        onChange={clicked => clientState.set(editingLang, clicked)}
      />
    </Group>
  );
});
