import { FormEnd } from '#admin/ui/form-end.tsx';
import '../group-form.css';
import { Button, Collapse, Divider, NativeSelect, SimpleGrid, Stack, Switch, TextInput } from '@mantine/core';
import { isNotEmpty } from '@mantine/form';
import ChevronDown from 'lucide-react/icons/chevron-down';
import ChevronUp from 'lucide-react/icons/chevron-up';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { EditingLanguage } from '#admin/ui/editing-language.tsx';
import { GPXPicker } from '#admin/ui/gpx-picker.tsx';
import { NumberField } from '#admin/ui/number-field.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { sortedByText } from '#admin/ui/sorted-by-text.ts';
import { storeIconOnce } from '#admin/ui/store-icon-once.ts';
import { withBefore } from '#admin/ui/with-before.ts';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { GameSetting } from '#model/booking/booking.ts';
import { addGameSetting, updateGameSetting } from '#model/booking/booking-operations.ts';
import { GameTypes } from '#model/content/game-types.ts';
import { Games } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { tell } from '#ui/kit/dialogs.tsx';
import { focusFirstError } from '#ui/kit/first-error.ts';
import { useWork } from '#ui/kit/work.ts';
import { showNotice } from '#ui/notices.ts';
import { ContactFields, GameTexts, GroupIcon, GroupLanguages, PlayRules, TeamLimit } from '../play-fields.tsx';
import { chosenRate, none, type SettingValues, settingOf, settingValuesOf } from './setting-values.ts';
import { useServices } from './use-services.ts';

const nothing = (value: string) => ({ value, label: '---' });
const sorted = <T extends { _id: string }>(list: readonly T[], field: string) =>
  sortedByText(
    list.map(one => ({ value: one._id, label: fieldTranslateByPriority(one, field) })),
    ({ label }) => label,
  );
const named = (list: readonly { id: string; name: string }[] = []) =>
  list.map(({ id, name }) => ({ value: id, label: name }));

interface AdminGameApiGroupSettingsFormProps {
  /** The settings that are changed; without them new ones are made. */
  setting: GameSetting | undefined;
  onSaved(): void;
}

/** The settings for bookings of one rate: the Location, and all that their groups start with. */
export const AdminGameApiGroupSettingsForm = observer(({ setting, onSaved }: AdminGameApiGroupSettingsFormProps) => {
  const { isBusy, run } = useWork();
  const { offers, templates } = useServices();
  const experiences = offers.flatMap(offer => offer.experiences);
  const [mailDetailsOpen, setMailDetailsOpen] = useState(false);
  const language = clientState.get(editingLang) ?? '';
  const stored = settingValuesOf(setting);
  const inLanguage = (message: string) => (texts: SettingValues['groupGameName']) =>
    isNotEmpty(message)(texts[language]);
  const form = useOfficeForm<SettingValues>({
    about: setting?._id ?? 'new booking settings',
    stored,
    isBusy,
    validate: {
      groupGameName: inLanguage(i18n.__('admin_rollout_location_name_empty_error')),
      groupGameDescription: inLanguage(i18n.__('admin_rollout_location_description_error')),
    },
  });
  const { values } = form;

  const save = (typed: SettingValues) =>
    run(async () => {
      const rate = chosenRate(typed, experiences);
      if (!rate) return tell({ kind: 'error', title: i18n.__('admin_gametype_apisettings_experience_missing') });
      const { icon } = form.files;
      const ownIcon = icon === 'REMOVE' ? undefined : setting?.gameSettings?.groupIconId;
      const iconId = icon instanceof File ? await storeIconOnce(icon, '000_groupIcons') : ownIcon;
      const sent = { ...settingOf(typed, iconId), ...rate };
      const before = form.valuesBefore();
      const recordBefore = {
        ...chosenRate(before, experiences),
        ...settingOf(before, setting?.gameSettings?.groupIconId),
      };
      if (setting) await updateGameSetting(withBefore(sent, recordBefore), setting._id);
      const made = setting ? undefined : await addGameSetting(sent);
      form.acknowledge(typed, made);
      const message = i18n.__(`admin_gametype_apisettings_config_${setting ? 'updated' : 'created'}`);
      showNotice({ kind: 'success', message, options: {} });
      onSaved();
    });

  return (
    <form noValidate onSubmit={form.onSubmit(save, focusFirstError(form))}>
      <Stack>
        <SimpleGrid cols={{ base: 1, xs: 2 }}>
          <NativeSelect
            label={i18n.__('admin_gametype_apisettings_experience')}
            data={
              offers.length > 1
                ? [nothing(''), ...offers.map(one => ({ group: one.domain, items: named(one.experiences) }))]
                : [nothing(''), ...named(experiences)]
            }
            {...form.getInputProps('experienceId')}
            onChange={({ currentTarget }) =>
              form.setValues({ experienceId: currentTarget.value, experienceRateId: '' })
            }
          />
          <NativeSelect
            label={i18n.__('admin_gametype_apisettings_experience_rate')}
            data={[nothing(''), ...named(experiences.find(({ id }) => id === values.experienceId)?.rates)]}
            {...form.getInputProps('experienceRateId')}
          />
          <NativeSelect
            label={i18n.__('admin_rollout_application_caption')}
            data={[nothing(none), ...sorted(GameTypes.live.find(), 'gameTypeName')]}
            {...form.getInputProps('gameTypeId')}
            onChange={({ currentTarget }) => form.setValues({ gameTypeId: currentTarget.value, gameId: none })}
          />
          <NativeSelect
            label={i18n.__('admin_stats_table_location')}
            data={[nothing(none), ...sorted(Games.live.find({ gameTypeId: values.gameTypeId }), 'gameName')]}
            {...form.getInputProps('gameId')}
          />
        </SimpleGrid>

        <Divider />
        <SimpleGrid cols={{ base: 1, xs: 2 }}>
          <TextInput label={i18n.__('admin_rollout_group_name_prefix')} {...form.getInputProps('groupNamePrefix')} />
          <NumberField
            label={i18n.__('admin_gametype_apisettings_day_count')}
            {...form.getInputProps('groupDayCount')}
          />
          <PlayRules form={form} />
          <ContactFields form={form} />
        </SimpleGrid>
        <TeamLimit form={form} />

        <Divider />
        <GroupLanguages form={form} offered={globals.AVAILABLE_LANGUAGES} />
        <GameTexts form={form} />

        <Divider />
        <SimpleGrid cols={{ base: 1, xs: 2 }}>
          <GroupIcon storedId={setting?.gameSettings?.groupIconId} {...form.getFileProps('icon')} />
          <GPXPicker
            inputId="groupGPX"
            label={i18n.__('admin_rollout_group_gpx_caption')}
            gameId={values.gameId === none ? undefined : values.gameId}
            group
            required={false}
            existingGPX={values.groupGPX}
            onChange={route => form.setFieldValue('groupGPX', route === 'REMOVE' ? null : route)}
          />
        </SimpleGrid>
        <Switch
          label={i18n.__('admin_gametype_apisettings_send_email')}
          {...form.getInputProps('groupSendEmail', { type: 'checkbox' })}
        />
        <Button
          id="openMailDetails"
          variant="subtle"
          style={{ alignSelf: 'start' }}
          aria-expanded={mailDetailsOpen}
          leftSection={mailDetailsOpen ? <ChevronUp size={16} aria-hidden /> : <ChevronDown size={16} aria-hidden />}
          onClick={() => setMailDetailsOpen(!mailDetailsOpen)}
        >
          {i18n.__('admin_gametype_apisettings_mail_details')}
        </Button>
        <Collapse expanded={mailDetailsOpen}>
          <EditingLanguage languages={values.groupLanguages} />
          <NativeSelect
            name="groupMailTemplate"
            label={i18n.__('admin_gametype_apisettings_mail_details_template')}
            data={[
              nothing(none),
              ...templates.map(({ TemplateId, Name }) => ({ value: `${TemplateId}`, label: Name })),
            ]}
            value={values.templates[language] ?? none}
            onChange={({ currentTarget }) =>
              form.setFieldValue('templates', { ...values.templates, [language]: currentTarget.value })
            }
          />
        </Collapse>
        <FormEnd form={form} isBusy={isBusy} />
      </Stack>
    </form>
  );
});
