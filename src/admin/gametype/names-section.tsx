/*
 * Lays out the language picker, the name, the description and the links of a game type, all tied
 * to the one form passed in. The picker's choice goes through `changeLanguages`, whereas the name
 * and description are bound to their fields and the links are written back with `setFieldValue`.
 * Links are shown for the language being edited, which comes from the client state and not from
 * the form.
 */
import { Input } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { AdminApplicationLinksForm } from '#admin/ui/application-links-form.tsx';
import { LanguagePicker } from '#admin/ui/language-picker.tsx';
import { Section } from '#admin/ui/section.tsx';
import { TranslatedInput } from '#admin/ui/translated-input.tsx';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import type { GameTypeForm } from './settings-form.tsx';

interface NamesSectionProps {
  form: GameTypeForm;
  /**
   * Gets the one language that was clicked, not the new selection. The caller has to work out from
   * it what the list becomes.
   */
  changeLanguages(clicked: string): void;
}

/** The texts that players read before they play, and their languages. */
export const NamesSection = observer(({ form, changeLanguages }: NamesSectionProps) => (
  <Section title={i18n.__('admin_gametype_names_caption')}>
    <Input.Wrapper label={i18n.__('admin_gametype_languages')} labelElement="div">
      <LanguagePicker
        languages={globals.AVAILABLE_LANGUAGES}
        selected={form.values.gameTypeLanguages}
        min={1}
        onChange={changeLanguages}
      />
    </Input.Wrapper>
    <TranslatedInput label={i18n.__('admin_gametype_name')} required {...form.getInputProps('gameTypeName')} />
    <TranslatedInput
      label={i18n.__('admin_description')}
      required
      long
      {...form.getInputProps('gameTypeDescription')}
    />
    <Input.Wrapper label={i18n.__('admin_gametype_links')} labelElement="div">
      <AdminApplicationLinksForm
        links={form.values.gameTypeLinks}
        lang={clientState.get(editingLang) ?? ''}
        showErrors={!!form.errors.gameTypeLinks}
        updateCallback={links => form.setFieldValue('gameTypeLinks', links)}
      />
    </Input.Wrapper>
  </Section>
));
