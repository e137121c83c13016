import { Checkbox, Loader, SimpleGrid, Stack, Text } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import type { FormEvent, ReactNode } from 'react';
import { isSure } from '#admin/ui/is-sure.ts';
import { Markup } from '#admin/ui/markup.tsx';
import { MultiSelect } from '#admin/ui/multi-select.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { Quiet } from '#admin/ui/quiet.tsx';
import { Section } from '#admin/ui/section.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { Marked } from '#core/i18n/keys.ts';
import { allLacks, hasAny } from '#model/push/lacks.ts';
import type { PushableLocation } from '#model/push/push-operations.ts';
import { type PushedFields, type PushedKind, pushedKinds } from '#model/push/worker-jobs.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { attributesOf, described, getFields, optionsWith, parted, pickedOf, usualFields } from './fields.ts';
import { groupsBehind } from './groups-behind.ts';
import type { Updates } from './use-updates.ts';

const all = ['all'];

export const asOptions = (locations: readonly PushableLocation[]) =>
  locations.map(location => ({ value: location._id, label: fieldTranslateByPriority(location, 'gameName') }));

/** The ids behind the chosen options; "all" stands for every one. */
export const idsOf = (chosen: readonly string[], locations: readonly PushableLocation[]): string[] =>
  chosen.includes('all') ? locations.map(({ _id }) => _id) : [...chosen];

interface PartProps {
  title: string;
  help: Marked;
  /** Whether there is something to choose; unknown until the answer came. */
  isAvailable: boolean | undefined;
  children: ReactNode;
}

const Part = observer(({ title, help, isAvailable, children }: PartProps) => (
  <Section title={title} note={<Markup text={help} />}>
    {isAvailable === undefined && <Loader size="sm" />}
    {isAvailable === false && <Quiet>{i18n.__('admin_push_no_updates')}</Quiet>}
    {isAvailable && children}
  </Section>
));

const kinds = {
  general: { caption: 'general', name: 'generalFields' },
  properties: { caption: 'properties', name: 'propertyFields' },
  events: { caption: 'triggers', name: 'eventFields' },
  actions: { caption: 'actions', name: 'actionFields' },
} as const satisfies Record<PushedKind, object>;

export interface PushFormProps {
  gameTypeName: string;
  updates: Updates;
  /** The author chooses the fields. Otherwise Locations keep their own texts and places. */
  isAdvanced: boolean;
  isProcessing: boolean;
  push(fields: PushedFields[], locationIds: string[], pushToGroups: boolean): void;
}

interface Choice {
  locations: readonly string[];
  /** Whether groups get the changes, too; nothing until the author has said it. */
  pushToGroups: boolean | undefined;
  /** Fields that Locations may have of their own go along, where they have changed. */
  withOwn: boolean;
  fields: Partial<Record<PushedKind, readonly string[]>>;
  /** Those that the author has added: they replace what Locations have of their own. */
  picked: Partial<Record<PushedKind, readonly string[]>>;
}

/** The form of a push: the changes, and the Locations and groups that get them. */
export const PushForm = observer(({ gameTypeName, updates, isAdvanced, isProcessing, push }: PushFormProps) => {
  const { locations = [] } = updates;
  const form = useOfficeForm<Choice>({
    about: null,
    stored: { locations: all, pushToGroups: undefined, withOwn: false, fields: {}, picked: {} },
    isBusy: false,
  });
  const chosen = form.values;
  const ids = idsOf(chosen.locations, locations);
  const targets = locations.filter(({ _id }) => ids.includes(_id));
  // A push is about planned groups where they alone lack changes. Groups that play get them when the author says so.
  const isAboutGroups = !targets.some(({ lacks, playing }) => hasAny(lacks) || playing?.length);
  const pushToGroups = chosen.pushToGroups ?? (targets.length > 0 && isAboutGroups);

  const anyLacks = allLacks(locations.flatMap(({ lacks, groupsLack }) => [lacks, groupsLack]));
  const lacks = allLacks(targets.flatMap(one => (pushToGroups ? [one.lacks, one.groupsLack] : [one.lacks])));
  const withoutOwn = (kind: PushedKind) => (isAdvanced && chosen.fields[kind]) || usualFields(kind);
  const { goes, stays } = parted(lacks, withoutOwn);
  const ticked = (kind: PushedKind) => (chosen.withOwn ? optionsWith(kind, stays[kind]).map(({ value }) => value) : []);
  const fieldsOf = (kind: PushedKind) => [...withoutOwn(kind), ...ticked(kind)];

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!locations.length || isProcessing) return;
    const fields = pushedKinds
      .filter(kind => anyLacks[kind])
      .map(type => ({
        type,
        attributes: attributesOf(type, fieldsOf(type)),
        picked: attributesOf(type, (isAdvanced && chosen.picked[type]) || []),
      }));
    const warning = i18n.__('admin_push_submit_confirm', { count: ids.length });
    if (await isSure(warning, i18n.__('admin_push_confirm'))) push(fields, ids, pushToGroups);
  };
  return (
    <Stack component="form" id="push" onSubmit={submit}>
      <Part
        title={i18n.__('admin_push_locations_caption')}
        help={i18n.markup('admin_push_locations_help_text', { gameTypeName })}
        isAvailable={updates.locations && locations.length > 0}
      >
        <MultiSelect
          name="locations"
          label={i18n.__('admin_push_locations_pick_label')}
          options={asOptions(locations)}
          selectAll
          selectAllLabel={i18n.__('admin_push_actions_all_locations_label')}
          {...form.getInputProps('locations')}
          disabled={isProcessing}
        />
        <Checkbox
          id="pushToGroups"
          label={i18n.__('admin_push_locations_groups_label')}
          description={groupsBehind(targets)}
          checked={pushToGroups}
          onChange={({ currentTarget }) => form.setFieldValue('pushToGroups', currentTarget.checked)}
          disabled={isProcessing}
        />
        {hasAny(goes) && <Text fz="sm">{i18n.__('admin_push_goes_along', { what: described(goes) })}</Text>}
        {hasAny(stays) && (
          <Checkbox
            label={i18n.__('admin_push_stays', { what: described(stays) })}
            description={i18n.__('admin_push_stays_help')}
            {...form.getInputProps('withOwn', { type: 'checkbox' })}
            disabled={isProcessing}
          />
        )}
      </Part>
      <SimpleGrid cols={{ base: 1, sm: 2 }} style={{ alignItems: 'start' }}>
        {pushedKinds.map(kind => (
          <Part
            key={kind}
            title={i18n.__(`admin_push_${kinds[kind].caption}_caption`)}
            help={i18n.markup(`admin_push_${kinds[kind].caption}_help_text`, { gameTypeName })}
            isAvailable={updates.locations && !!anyLacks[kind]}
          >
            <MultiSelect
              name={kinds[kind].name}
              label={i18n.__('admin_push_pick_label')}
              description={i18n.__(`admin_push_${kinds[kind].caption}_pick_description`)}
              options={getFields(kind)}
              selectAll
              selectAllLabel={i18n.__('admin_push_actions_all_label')}
              value={fieldsOf(kind)}
              onChange={names => {
                const own = names.filter(name => !ticked(kind).includes(name));
                const picked = pickedOf(own, withoutOwn(kind), chosen.picked[kind]);
                form.setValues({
                  fields: { ...chosen.fields, [kind]: own },
                  picked: { ...chosen.picked, [kind]: picked },
                });
              }}
              disabled={!isAdvanced || isProcessing}
            />
          </Part>
        ))}
      </SimpleGrid>
    </Stack>
  );
});
