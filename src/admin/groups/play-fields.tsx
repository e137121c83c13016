import { Input, NativeSelect, Stack, Switch } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import type { ComponentProps } from 'react';
import { useEffect } from 'react';
import { EditingLanguage } from '#admin/ui/editing-language.tsx';
import { IconPicker } from '#admin/ui/icon-picker.tsx';
import { LanguagePicker } from '#admin/ui/language-picker.tsx';
import { MultiSelect } from '#admin/ui/multi-select.tsx';
import { NumberField } from '#admin/ui/number-field.tsx';
import type { OfficeForm } from '#admin/ui/office-form.ts';
import { TranslatedInput } from '#admin/ui/translated-input.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { Icons } from '#model/office/icons.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { languagesLacking } from '../gametype/editor-texts.ts';
import type { PlayValues } from './group-values.ts';

/** The part of a form that the fields below use. */
interface PlayForm {
  values: PlayValues;
  getInputProps: OfficeForm<PlayValues>['getInputProps'];
}

/** The languages in which a group can play. */
export const GroupLanguages = observer(({ form, offered }: { form: PlayForm; offered: readonly string[] }) => {
  const { onChange, error } = form.getInputProps('groupLanguages');
  const chosen = form.values.groupLanguages;
  const toggle = (clicked: string) =>
    onChange(chosen.includes(clicked) ? chosen.filter(one => one !== clicked) : [...chosen, clicked]);
  return (
    <Input.Wrapper label={i18n.__('admin_gametype_languages')} labelElement="div" error={error}>
      <LanguagePicker languages={[...new Set([...offered, ...chosen])]} selected={chosen} min={1} onChange={toggle} />
    </Input.Wrapper>
  );
});

/** The texts that players read about the game, in each of its languages. */
export const GameTexts = observer(({ form, isReadOnly = false }: { form: PlayForm; isReadOnly?: boolean }) => {
  const { groupLanguages, groupGameName, groupGameDescription } = form.values;
  const language = clientState.get(editingLang) ?? '';
  const [first] = groupLanguages;
  const isStrange = !groupLanguages.includes(language);
  useEffect(() => {
    if (isStrange && first) clientState.set(editingLang, first);
  }, [isStrange, first]);
  const lacking = languagesLacking(groupLanguages, groupGameName, groupGameDescription);
  return (
    <Stack gap="sm">
      <EditingLanguage
        languages={groupLanguages}
        empty={isReadOnly || lacking.length === groupLanguages.length ? [] : lacking}
      />
      <TranslatedInput
        label={i18n.__('admin_rollout_groups_game_name')}
        placeholder={i18n.__('admin_rollout_groups_game_name')}
        maxLength={28}
        required={!isReadOnly}
        disabled={isReadOnly}
        {...form.getInputProps('groupGameName')}
      />
      <TranslatedInput
        label={i18n.__('admin_rollout_groups_game_description')}
        placeholder={i18n.__('admin_rollout_groups_game_description')}
        long
        required={!isReadOnly}
        disabled={isReadOnly}
        description={isReadOnly && i18n.__('admin_rollout_groups_game_fixed')}
        {...form.getInputProps('groupGameDescription')}
      />
    </Stack>
  );
});

interface ContactFieldsProps {
  form: PlayForm;
  /** Each team has to give an address. */
  needsEmail?: boolean;
}

/** The contact data that each team is asked for. */
export const ContactFields = observer(({ form, needsEmail }: ContactFieldsProps) => (
  <MultiSelect
    name="groupFields"
    label={i18n.__('admin_rollout_group_fields_caption')}
    options={[
      { value: 'email', label: i18n.__('admin_rollout_group_fields_email'), disabled: needsEmail },
      { value: 'phone', label: i18n.__('admin_rollout_group_fields_phone') },
    ]}
    {...form.getInputProps('groupFields')}
  />
));

interface PlayRulesProps {
  form: PlayForm;
  /** One phone of a team can lead the others, if need be after a change of the theme. */
  canBeLed?: boolean;
  needsTeams?: boolean;
}

/** The number of players, their way to play and the group's days. */
export const PlayRules = observer(({ form, canBeLed = true, needsTeams }: PlayRulesProps) => (
  <>
    <NumberField
      label={i18n.__('admin_rollout_group_team_count')}
      required={needsTeams}
      {...form.getInputProps('groupTeamCount')}
    />
    <NativeSelect
      label={i18n.__('admin_rollout_group_make_teams_caption')}
      data={[
        { value: 'teams', label: i18n.__('admin_rollout_group_make_teams_option_teams') },
        { value: 'individual', label: i18n.__('admin_rollout_group_make_teams_option_individual') },
        canBeLed
          ? { value: 'main', label: i18n.__('admin_rollout_group_make_teams_option_main') }
          : { value: 'main', label: i18n.__('admin_rollout_group_make_teams_option_main_disabled'), disabled: true },
      ]}
      {...form.getInputProps('teamMaking')}
    />
    <NativeSelect
      label={i18n.__('admin_rollout_group_validity_caption')}
      description={i18n.__('admin_rollout_group_validity_help')}
      inputWrapperOrder={['label', 'input', 'description', 'error']}
      data={[
        { value: 'until', label: i18n.__('admin_rollout_group_validity_until') },
        { value: 'onetime_until', label: i18n.__('admin_rollout_group_validity_onetime_until') },
      ]}
      {...form.getInputProps('groupValidity')}
    />
  </>
));

export const TeamLimit = observer(({ form }: { form: PlayForm }) => (
  <Switch
    label={i18n.__('admin_rollout_group_team_limit')}
    {...form.getInputProps('enforceTeamCount', { type: 'checkbox' })}
  />
));

interface GroupIconProps extends Pick<ComponentProps<typeof IconPicker>, 'chosen' | 'onChange'> {
  storedId: string | undefined;
  /** Pixels of its longer side. */
  largest?: number;
}

/** The logo that players see beside that of the game. */
export const GroupIcon = observer(({ storedId, largest, ...choice }: GroupIconProps) => {
  const stored = choice.chosen === 'REMOVE' ? undefined : Icons.live.findOne(storedId);
  return (
    <IconPicker
      inputId="groupIcon"
      label={i18n.__('admin_rollout_group_icon_caption')}
      required={false}
      existingIcon={stored && { id: stored._id, url: stored.url }}
      size={40}
      maxSizeW={largest}
      maxSizeH={largest}
      {...choice}
    />
  );
});
