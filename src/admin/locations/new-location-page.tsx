import { Select, Stack } from '@mantine/core';
import { isNotEmpty } from '@mantine/form';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import { BillingTagSelect } from '#admin/ui/billing-tag-select.tsx';
import { readDraft } from '#admin/ui/drafts.ts';
import { EditingLanguage } from '#admin/ui/editing-language.tsx';
import { FormEnd } from '#admin/ui/form-end.tsx';
import { IconPicker } from '#admin/ui/icon-picker.tsx';
import { MapPage } from '#admin/ui/map-page.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { Section } from '#admin/ui/section.tsx';
import { showOwnPartition } from '#admin/ui/shown-partition.ts';
import { sortedByText } from '#admin/ui/sorted-by-text.ts';
import { TranslatedInput } from '#admin/ui/translated-input.tsx';
import { globals } from '#core/globals.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { Texts } from '#core/languages.ts';
import { type GameType, GameTypes } from '#model/content/game-types.ts';
import { Icons } from '#model/office/icons.ts';
import { addGame } from '#model/places/location-operations.ts';
import { Games } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { focusFirstError } from '#ui/kit/first-error.ts';
import { useWork } from '#ui/kit/work.ts';
import { goTo } from '#ui/navigation.ts';
import { textsIn } from '../gametype/editor-texts.ts';
import { currentPos } from '../map/current-pos.ts';
import { LocationsMap } from '../map/locations-map.tsx';
import { TargetLine } from '../map/target-line.tsx';
import { storeLocationIcon } from './location-icon.ts';

const nameOf = (gameType: GameType) => fieldTranslateByPriority(gameType, 'gameTypeName');

const languagesOf = (gameType: GameType | undefined): readonly string[] =>
  gameType?.genericProperties.gameTypeLanguages ?? globals.AVAILABLE_LANGUAGES;

/** A game type's name for one more Location: where there is one of that name it gets a number. */
function freeName(name: Texts = {}): Texts {
  const taken = new Set(Games.live.find().flatMap(({ gameName }) => Object.values(gameName)));
  const numbered = (number: number) =>
    Object.fromEntries(Object.entries(name).map(([code, text]) => [code, number > 1 ? `${text} ${number}` : text]));
  let number = 1;
  while (Object.values(numbered(number)).some(text => text && taken.has(text))) number += 1;
  return numbered(number);
}

/** The values that the form takes from a game type; names typed for languages that this one lacks stay for the next. */
const takenFrom = (gameType: GameType | undefined, typed: Texts) => ({
  gameTypeId: gameType?._id ?? null,
  gameName: { ...typed, ...freeName(gameType?.gameTypeName) },
  gameBillingTag: gameType?.genericProperties.gameTypeBillingTag,
});

const about = 'new location';

const AdminGameCreateForm = observer(() => {
  const { isBusy, run } = useWork();
  const gameTypes = sortedByText(GameTypes.live.find(), nameOf);
  const language = clientState.get(editingLang) ?? '';
  // The first of the list when the form, or its draft, began: colleagues make and rename game types meanwhile.
  const first = useRef<string>(undefined);
  first.current ??= readDraft<ReturnType<typeof takenFrom>>(about)?.before.gameTypeId ?? gameTypes[0]?._id;
  const form = useOfficeForm({
    about,
    stored: takenFrom(GameTypes.live.findOne(first.current), {}),
    isBusy,
    validate: { gameName: texts => isNotEmpty(i18n.__('admin_rollout_location_name_error'))(texts[language]) },
  });
  const gameType = GameTypes.live.findOne(form.values.gameTypeId);

  const choose = (id: string | null) => {
    const chosen = GameTypes.live.findOne(id);
    form.setValues(takenFrom(chosen, form.values.gameName));
    clientState.set(editingLang, languagesOf(chosen)[0]);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the page opens.
  useEffect(() => void clientState.set(editingLang, languagesOf(gameType)[0]), []);

  const create = (values: typeof form.values) =>
    run(async () => {
      if (!gameType) return;
      const { gameName, gameBillingTag } = values;
      const { icon } = form.files;
      const _id = await addGame({
        gameTypeId: gameType._id,
        gameName: textsIn(languagesOf(gameType), gameName),
        gameDescription: gameType.gameTypeDescription,
        gameCenterLatLng: clientState.get(currentPos),
        gameIconId: icon instanceof File ? await storeLocationIcon(icon, gameType._id) : undefined,
        gameBillingTag,
      });
      form.acknowledge(values, _id);
      showOwnPartition();
      goTo('game.rollout.edit', { _id });
    });

  const iconUrl = Icons.live.findOne(gameType?.genericProperties.gameTypeIconId)?.url;
  return (
    <form noValidate onSubmit={form.onSubmit(create, focusFirstError(form))}>
      <Stack>
        <TargetLine />
        <Select
          id="gameTypeId"
          label={i18n.__('admin_rollout_application_caption')}
          data={gameTypes.map(type => ({ value: type._id, label: nameOf(type) }))}
          searchable
          allowDeselect={false}
          value={form.values.gameTypeId}
          onChange={choose}
        />
        <EditingLanguage languages={languagesOf(gameType)} />
        <TranslatedInput
          label={i18n.__('admin_rollout_location_name_caption')}
          placeholder={fixed.locationName}
          maxLength={28}
          required
          {...form.getInputProps('gameName')}
        />
        <IconPicker
          inputId="gameIcon"
          label={i18n.__('admin_rollout_game_icon_caption')}
          required={false}
          existingIcon={iconUrl ? { url: iconUrl } : undefined}
          size={globals.IMG_SIZE_MAX}
          {...form.getFileProps('icon')}
        />
        <BillingTagSelect of={undefined} name="groupBillingTag" {...form.getInputProps('gameBillingTag')} />
        <FormEnd
          form={form}
          isBusy={isBusy}
          isDisabled={!gameType}
          submit={i18n.__('admin_rollout_location_create_button')}
        />
      </Stack>
    </form>
  );
});

/** Places a game type at a new Location, where the map has its target. */
export default observer(function AdminGameCreate() {
  const hasTypes = GameTypes.live.find().length > 0;
  return (
    <MapPage map={<LocationsMap />}>
      <Section
        level={1}
        title={i18n.__('admin_location_overview_new')}
        note={i18n.__(hasTypes ? 'admin_rollout_location_create_help' : 'admin_location_overview_no_types')}
      >
        <AdminGameCreateForm />
      </Section>
    </MapPage>
  );
});
