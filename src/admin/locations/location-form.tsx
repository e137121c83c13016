import { Alert, Checkbox, Input, Stack } from '@mantine/core';
import { isNotEmpty } from '@mantine/form';
import { observer } from 'mobx-react-lite';
import { Fragment, type ReactNode } from 'react';
import { AdminApplicationLinksForm, hasWrongLink } from '#admin/ui/application-links-form.tsx';
import { BillingTagSelect } from '#admin/ui/billing-tag-select.tsx';
import { EditingLanguage } from '#admin/ui/editing-language.tsx';
import { FormEnd } from '#admin/ui/form-end.tsx';
import { GPXPicker } from '#admin/ui/gpx-picker.tsx';
import { IconPicker } from '#admin/ui/icon-picker.tsx';
import { LanguagePicker } from '#admin/ui/language-picker.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { Section } from '#admin/ui/section.tsx';
import { TranslatedInput } from '#admin/ui/translated-input.tsx';
import { withBefore } from '#admin/ui/with-before.ts';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { GameTypes } from '#model/content/game-types.ts';
import { Icons } from '#model/office/icons.ts';
import { lobbyLocationIds } from '#model/places/lobby-locations.ts';
import { updateGame } from '#model/places/location-operations.ts';
import type { Location } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { focusFirstError } from '#ui/kit/first-error.ts';
import { useWork } from '#ui/kit/work.ts';
import { showNotice } from '#ui/notices.ts';
import { selectedLangs } from '../gametype/editor-state.ts';
import { storeLocationIcon } from './location-icon.ts';
import { emptyLanguages, type LocationValues, recordOf, valuesOf } from './location-values.ts';

const iconWith = (id: string | null | undefined) => Icons.live.findOne(id);

/** The icon that shows: the Location's own, or the game type's, which can't be removed here. */
function iconOf({ gameIconId, gameTypeId }: Location, isRemoved: boolean): { id?: string; url: string } | undefined {
  const own = isRemoved ? undefined : iconWith(gameIconId);
  if (own) return { id: own._id, url: own.url };
  const inherited = iconWith(GameTypes.live.findOne(gameTypeId)?.genericProperties.gameTypeIconId);
  return inherited && { url: inherited.url };
}

/** The form of a Location's own texts, icon, languages and settings. */
export const LocationForm = observer(({ location }: { location: Location }) => {
  const { isBusy, run } = useWork();
  const language = clientState.get(editingLang) ?? '';
  const stored = valuesOf(location);
  const form = useOfficeForm<LocationValues>({
    about: location._id,
    stored,
    isBusy,
    validate: {
      gameName: texts => isNotEmpty(i18n.__('admin_rollout_location_name_error'))(texts[language]),
      gameLinks: links => hasWrongLink(links, language),
    },
  });
  const { gameLanguages, gameGPX, gameLinks } = form.values;
  const { icon } = form.files;

  const toggle = (clicked: string) => {
    const isChosen = gameLanguages.includes(clicked);
    const languages = isChosen ? gameLanguages.filter(one => one !== clicked) : [...gameLanguages, clicked];
    form.setFieldValue('gameLanguages', languages);
    if (!languages.includes(language)) clientState.set(editingLang, languages[0]);
  };
  const save = (values: LocationValues) =>
    run(async () => {
      const iconId = icon instanceof File ? await storeLocationIcon(icon, location.gameTypeId) : location.gameIconId;
      const record = recordOf(values, icon === 'REMOVE' ? null : iconId);
      await updateGame(location._id, withBefore(record, recordOf(form.valuesBefore(), location.gameIconId)));
      form.acknowledge(values);
      showNotice({ kind: 'success', message: i18n.__('admin_change_saved'), options: {} });
    });

  /** The fields from top to bottom. */
  const fields: Record<keyof LocationValues, ReactNode> = {
    gameLanguages: (
      <>
        <Input.Wrapper label={i18n.__('admin_gametype_languages')} labelElement="div">
          <LanguagePicker
            languages={[...new Set([...globals.AVAILABLE_LANGUAGES, ...gameLanguages])]}
            selected={gameLanguages}
            min={1}
            onChange={toggle}
          />
        </Input.Wrapper>
        <EditingLanguage
          languages={gameLanguages}
          empty={emptyLanguages(form.values, clientState.get(selectedLangs))}
        />
      </>
    ),
    gameName: (
      <TranslatedInput
        label={i18n.__('admin_rollout_location_name_caption')}
        maxLength={28}
        required
        {...form.getInputProps('gameName')}
      />
    ),
    gameDescription: (
      <>
        <TranslatedInput label={i18n.__('admin_description')} long {...form.getInputProps('gameDescription')} />
        <IconPicker
          inputId="gameIcon"
          label={i18n.__('admin_rollout_game_icon_caption')}
          required={false}
          existingIcon={iconOf(location, icon === 'REMOVE')}
          size={globals.IMG_SIZE_MAX}
          {...form.getFileProps('icon')}
        />
      </>
    ),
    gameGPX: (
      <GPXPicker
        inputId="gameGPX"
        label={i18n.__('admin_rollout_group_gpx_caption')}
        gameId={location._id}
        required={false}
        existingGPX={gameGPX}
        onChange={route => form.setFieldValue('gameGPX', route === 'REMOVE' ? null : route)}
      />
    ),
    gameLinks: (
      <Input.Wrapper label={i18n.__('admin_gametype_links')} labelElement="div">
        <AdminApplicationLinksForm
          links={gameLinks}
          lang={language}
          showErrors={!!form.errors.gameLinks}
          updateCallback={links => form.setFieldValue('gameLinks', links)}
        />
      </Input.Wrapper>
    ),
    gameBillingTag: <BillingTagSelect of={location} name="gameBillingTag" {...form.getInputProps('gameBillingTag')} />,
    lobbySupport: (
      <>
        <Checkbox
          id="availableForLobby"
          label={i18n.__('admin_rollout_lobby')}
          description={i18n.__('admin_rollout_lobby_help')}
          {...form.getInputProps('lobbySupport', { type: 'checkbox' })}
        />
        {form.values.lobbySupport && !lobbyLocationIds().includes(location._id) && (
          <Alert color="yellow">{i18n.__('admin_rollout_lobby_missing', { id: location._id })}</Alert>
        )}
      </>
    ),
  };

  return (
    <Section title={i18n.__('admin_rollout_location_caption')}>
      <form noValidate onSubmit={form.onSubmit(save, focusFirstError(form))}>
        <Stack>
          {Object.entries(fields).map(([name, field]) => (
            <Fragment key={name}>{field}</Fragment>
          ))}
          <FormEnd form={form} isBusy={isBusy} />
        </Stack>
      </form>
    </Section>
  );
});
