import { Textarea, type TextareaProps, TextInput } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import type { ChangeEvent } from 'react';
import { languageTag } from '#core/i18n/text-languages.ts';
import type { Texts } from '#core/languages.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';

interface TranslatedInputProps
  extends Pick<
    TextareaProps,
    'label' | 'aria-label' | 'description' | 'placeholder' | 'required' | 'error' | 'disabled'
  > {
  value?: Texts;
  onChange(texts: Texts): void;
  /** More than one line of text. */
  long?: boolean;
  maxLength?: number;
}

/** A text in several languages: shows the one that is being edited, as a `LanguagePicker` chose it. */
export const TranslatedInput = observer(({ value, onChange, long, ...input }: TranslatedInputProps) => {
  const language = clientState.get(editingLang) ?? '';
  const change = ({ currentTarget }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
    onChange({ ...value, [language]: currentTarget.value });
  const shown = value?.[language] ?? '';
  return long ? (
    <Textarea
      autosize
      minRows={3}
      maxRows={12}
      {...input}
      lang={languageTag(language)}
      value={shown}
      onChange={change}
    />
  ) : (
    <TextInput {...input} lang={languageTag(language)} value={shown} onChange={change} />
  );
});
