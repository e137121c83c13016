import { EditingLanguage } from '#admin/ui/editing-language.tsx';
import { FormEnd } from '#admin/ui/form-end.tsx';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { asTyped } from '#core/typed-text.ts';
import './settings-form.css';
import { Fieldset, Stack } from '@mantine/core';
import { isNotEmpty } from '@mantine/form';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { hasWrongLink } from '#admin/ui/application-links-form.tsx';
import { type OfficeForm, useOfficeForm } from '#admin/ui/office-form.ts';
import { Columns } from '#admin/ui/page.tsx';
import { showOwnPartition } from '#admin/ui/shown-partition.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { type GameType, mostLetters } from '#model/content/game-types.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { useWork } from '#ui/kit/work.ts';
import { goTo } from '#ui/navigation.ts';
import { showNotice } from '#ui/notices.ts';
import { type GameTypeValues, incompleteLanguages, longNameIn, valuesOf } from './game-type-values.ts';
import { LookSection } from './look-section.tsx';
import { NamesSection } from './names-section.tsx';
import { OfficeSection } from './office-section.tsx';
import { PlaySection } from './play-section.tsx';
import { RemoveButton } from './remove-button.tsx';
import { saveGameType } from './save-game-type.ts';
import { startEditing } from './start-editing.ts';

export type GameTypeForm = OfficeForm<GameTypeValues>;

interface SettingsFormProps {
  gameType: GameType | undefined;
  isReadOnly: boolean;
}

/** The form of a game type's own fields. Without a game type it makes one. */
export const SettingsForm = observer(({ gameType, isReadOnly }: SettingsFormProps) => {
  const { isBusy, run } = useWork();
  const element = useRef<HTMLFormElement>(null);
  const language = clientState.get(editingLang) ?? '';
  const stored = valuesOf(gameType);
  const form = useOfficeForm<GameTypeValues>({
    about: gameType?._id ?? 'new game type',
    stored,
    isBusy,
    validate: {
      gameTypeName: (texts, values) =>
        isNotEmpty(i18n.__('admin_gametype_name_error'))(texts[language]) ??
        (longNameIn(values, stored) && i18n.__('admin_gametype_name_long', { letters: mostLetters })),
      gameTypeDescription: texts => isNotEmpty(i18n.__('admin_gametype_description_error'))(texts[language]),
      gameTypeLinks: links => hasWrongLink(links, language),
    },
  });
  const languages = form.values.gameTypeLanguages;

  const changeLanguages = (clicked: string) => {
    const changed = languages.includes(clicked) ? languages.filter(one => one !== clicked) : [...languages, clicked];
    form.setFieldValue('gameTypeLanguages', changed);
    if (!gameType) startEditing(changed.slice(0, 1));
    else if (!changed.includes(language)) clientState.set(editingLang, changed[0]);
  };

  const save = async (values: GameTypeValues) => {
    await run(async () => {
      const _id = await saveGameType(gameType, values, form.valuesBefore(), form.files);
      form.acknowledge(values, gameType ? undefined : _id);
      if (!gameType) {
        showNotice({ kind: 'success', message: asTyped(fixed.gameTypeMade), options: {} });
        showOwnPartition();
        goTo('gametype.edit', { _id });
        return;
      }
      startEditing(values.gameTypeLanguages);
      showNotice({ kind: 'success', message: i18n.__('admin_change_saved'), options: {} });
    });
  };
  const showFirstError = () => {
    if (form.values.gameTypeName[language]) clientState.set(editingLang, longNameIn(form.values, stored) ?? language);
    // Some fields consist of several inputs: the first wrong one is found where it stands.
    setTimeout(() => element.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus());
  };

  return (
    <form id="gametype" ref={element} noValidate onSubmit={form.onSubmit(save, showFirstError)}>
      <Fieldset variant="unstyled" m={0} p={0} disabled={isReadOnly}>
        <Columns>
          <Stack>
            <NamesSection form={form} changeLanguages={changeLanguages} />
            <LookSection gameType={gameType} form={form} />
          </Stack>
          <Stack>
            <PlaySection gameType={gameType} form={form} />
            <OfficeSection gameType={gameType} form={form} />
          </Stack>
        </Columns>
      </Fieldset>
      <FormEnd form={form} ofPage isBusy={isBusy} isReadOnly={isReadOnly}>
        {gameType && !isReadOnly && <RemoveButton gameTypeId={gameType._id} />}
        <EditingLanguage languages={languages} empty={incompleteLanguages(form.values)} />
      </FormEnd>
    </form>
  );
});
