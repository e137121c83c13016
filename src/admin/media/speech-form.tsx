/*
 * Lets the author write a text to be spoken and, where there are several voices, choose its
 * language. It holds no state: text and language come from the caller, each change goes back
 * through `onChange` or `onLanguage`, and `save` gets the text on submit.
 */
import { Input, Stack, Textarea } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import type { FormEvent } from 'react';
import { FormEnd } from '#admin/ui/form-end.tsx';
import { LanguagePicker } from '#admin/ui/language-picker.tsx';
import { SpeechMissing } from '#admin/ui/speech-missing.tsx';
import type { UnsavedForm } from '#admin/ui/unsaved.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { languageTag } from '#core/i18n/text-languages.ts';

interface SpeechFormProps {
  /**
   * Used only by the buttons at the end of the form; the text field doesn't read from it.
   */
  form: UnsavedForm;
  text: string;
  onChange(text: string): void;
  readOnly: boolean;
  /** The voices to choose from; absent where the language is given. */
  languages?: readonly string[];
  /**
   * Marks the language of the text field even where no picker shows.
   */
  language: string;
  onLanguage(language: string): void;
  /**
   * Gets the text alone, so the caller has to know the language itself.
   */
  save(text: string): void;
}

/** A text that the server speaks. */
export const SpeechForm = observer((props: SpeechFormProps) => {
  // Without `languages` the list is empty, and the picker shows only from two entries on.
  const { form, text, onChange, readOnly, languages = [], language, onLanguage, save } = props;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // The dialog stands within the form of the action, which must not be sent.
    event.stopPropagation();
    // The text goes out untrimmed; a blank one is held back by the disabled state of `FormEnd`,
    // not here.
    save(text);
  };
  return (
    <form onSubmit={submit}>
      <Stack>
        <SpeechMissing />
        {languages.length > 1 && (
          <Input.Wrapper label={i18n.__('admin_tts_language_caption')} labelElement="div">
            <LanguagePicker languages={languages} selected={language} onChange={onLanguage} />
          </Input.Wrapper>
        )}
        <Textarea
          label={i18n.__('admin_tts_caption')}
          lang={languageTag(language)}
          autosize
          minRows={4}
          maxRows={14}
          disabled={readOnly}
          value={text}
          onChange={({ currentTarget }) => onChange(currentTarget.value)}
        />
        {!readOnly && <FormEnd form={form} isDisabled={!text.trim()} />}
      </Stack>
    </form>
  );
});
