import { Alert, Select, SimpleGrid, Switch, TextInput } from '@mantine/core';
import CircleX from 'lucide-react/icons/circle-x';
import Info from 'lucide-react/icons/info';
import { Fragment, type ReactNode } from 'react';
import { MultiSelect } from '#admin/ui/multi-select.tsx';
import { NumberField } from '#admin/ui/number-field.tsx';
import type { OfficeForm } from '#admin/ui/office-form.ts';
import { SizePicker } from '#admin/ui/size-picker.tsx';
import { TranslatedInput } from '#admin/ui/translated-input.tsx';
import { globals } from '#core/globals.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { inOrder } from '#model/content/element-order.ts';
import { GameTypeProperties } from '#model/content/properties.ts';
import type { Trigger, TriggerKind } from '#model/content/triggers.ts';
import { pin } from '#model/office/icons.ts';
import { fieldTranslate, fieldTranslateByPriority } from '#ui/field-texts.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { SolidIcon } from '#ui/solid-icon.tsx';
import { IconField, keptIcon } from '../icon-field.tsx';
import { TriggerCode } from '../trigger-code.tsx';
import { beginsWithPin, type TriggerValues } from './trigger-values.ts';

interface TriggerEditor {
  form: OfficeForm<TriggerValues>;
  gameTypeId: string;
  /** The stored trigger; absent while a new one is made. */
  trigger: Trigger | undefined;
  isReadOnly: boolean;
  /** Tells apart the fields of the forms on the page. */
  id: string;
}

type Flag = {
  [Name in keyof TriggerValues]-?: TriggerValues[Name] extends boolean ? Name : never;
}[keyof TriggerValues];

const box = ({ form, isReadOnly }: TriggerEditor, name: Flag, caption: TextKey, help: TextKey) => (
  <Switch
    {...form.getInputProps(name, { type: 'checkbox' })}
    label={i18n.__(caption)}
    description={i18n.__(help)}
    disabled={isReadOnly}
  />
);

const numberProperties = (gameTypeId: string) =>
  GameTypeProperties.live.find({ gameTypeId, propertyType: 'number' }, inOrder).map(property => ({
    value: property._id,
    label: fieldTranslate(property, 'propertyName') || fieldTranslateByPriority(property, 'propertyName'),
  }));

const fields = {
  placement: ({ form, trigger }: TriggerEditor) => (
    <Select
      {...form.getInputProps('eventPlacement')}
      label={i18n.__('admin_gametype_triggers_latlng_placement_caption')}
      // The model ties a blank trigger to one that players place, only when it is made.
      disabled={!!trigger}
      allowDeselect={false}
      data={[
        { value: 'manual', label: i18n.__('admin_gametype_triggers_latlng_placement_manual') },
        { value: 'random_login', label: i18n.__('admin_gametype_triggers_latlng_placement_random') },
        { value: 'user', label: i18n.__('admin_gametype_triggers_latlng_placement_user') },
      ]}
    />
  ),

  distances: ({ form, isReadOnly }: TriggerEditor) =>
    form.values.eventPlacement === 'random_login' && (
      <SimpleGrid cols={2}>
        <NumberField
          {...form.getInputProps('eventPlacementDistanceMin')}
          label={i18n.__('admin_gametype_triggers_latlng_placement_distance_min_caption')}
          placeholder={i18n.__('admin_gametype_triggers_latlng_placement_distance_placeholder')}
          disabled={isReadOnly}
        />
        <NumberField
          {...form.getInputProps('eventPlacementDistance')}
          label={i18n.__('admin_gametype_triggers_latlng_placement_distance_max_caption')}
          placeholder={i18n.__('admin_gametype_triggers_latlng_placement_distance_placeholder')}
          required
          disabled={isReadOnly}
        />
      </SimpleGrid>
    ),

  texts: ({ form, isReadOnly }: TriggerEditor) => (
    <>
      <TranslatedInput
        {...form.getInputProps('eventName')}
        label={i18n.__('admin_gametype_triggers_name')}
        placeholder={i18n.__('admin_gametype_triggers_name')}
        required
        disabled={isReadOnly}
      />
      <TranslatedInput
        {...form.getInputProps('eventDescription')}
        label={i18n.__('admin_description')}
        placeholder={i18n.__('admin_gametype_triggers_description_placeholder')}
        required
        long
        disabled={isReadOnly}
      />
    </>
  ),

  radius: ({ form, isReadOnly }: TriggerEditor) => (
    <NumberField
      {...form.getInputProps('eventRadius')}
      label={i18n.__('admin_gametype_triggers_latlng_radius_caption')}
      placeholder={i18n.__('admin_gametype_triggers_latlng_radius_placeholder', { value: globals.DEFAULT_RADIUS })}
      disabled={isReadOnly}
    />
  ),

  icon: ({ form, id, isReadOnly, trigger }: TriggerEditor) => {
    const { eventType, eventIconId, eventIconSize, eventFaIcon } = form.values;
    const isOnMap = eventType === 'latlng';
    return (
      <IconField
        inputId={`${id}-eventIcon`}
        required={isOnMap}
        readOnly={isReadOnly || !!eventFaIcon}
        size={isOnMap ? eventIconSize : undefined}
        error={form.errors.eventIconId}
        storedId={eventIconId}
        standard={beginsWithPin(trigger, form.values) ? pin.url : undefined}
        {...form.getFileProps('eventIconId')}
      />
    );
  },

  iconSize: ({ form, isReadOnly }: TriggerEditor) =>
    form.values.eventIconId && (
      <SizePicker
        active={form.values.eventIconSize}
        readOnly={isReadOnly}
        onChange={size => form.setFieldValue('eventIconSize', size)}
      />
    ),

  symbol: ({ form, isReadOnly }: TriggerEditor) => {
    const { eventFaIcon, eventIconId } = form.values;
    if (keptIcon(eventIconId, form.files.eventIconId)) return null;
    return (
      <TextInput
        {...form.getInputProps('eventFaIcon')}
        label={i18n.__('admin_gametype_triggers_symbol')}
        placeholder={fixed.iconName}
        description={eventFaIcon ? undefined : fixed.noIcon}
        disabled={isReadOnly || form.files.eventIconId instanceof File}
        leftSection={eventFaIcon && <SolidIcon name={eventFaIcon} />}
        rightSection={
          eventFaIcon &&
          !isReadOnly && (
            <SignButton
              label={i18n.__('admin_delete_button')}
              sign={CircleX}
              onClick={() => form.setFieldValue('eventFaIcon', '')}
            />
          )
        }
      />
    );
  },

  popup: (editor: TriggerEditor) => (
    <>
      {box(
        editor,
        'eventAnnotationVisible',
        'admin_gametype_triggers_annotation_visible_caption',
        'admin_gametype_triggers_annotation_visible_help',
      )}
      {editor.form.values.eventAnnotationVisible &&
        box(
          editor,
          'eventManualTriggerAllowed',
          'admin_gametype_triggers_manual_trigger_caption',
          'admin_gametype_triggers_manual_trigger_help',
        )}
    </>
  ),

  visibleOnMap: (editor: TriggerEditor) =>
    box(editor, 'eventVisible', 'admin_gametype_triggers_visible_caption', 'admin_gametype_triggers_visible_help'),
  visibleTime: (editor: TriggerEditor) =>
    box(
      editor,
      'eventVisible',
      'admin_gametype_triggers_visible_caption',
      'admin_gametype_triggers_timer_visible_help',
    ),
  visibleButton: (editor: TriggerEditor) =>
    box(editor, 'eventVisible', 'admin_gametype_triggers_visible_caption', 'admin_gametype_triggers_user_visible_help'),

  active: (editor: TriggerEditor) =>
    box(editor, 'eventActive', 'admin_gametype_triggers_active_caption', 'admin_gametype_triggers_active_help'),

  countdown: ({ form, isReadOnly }: TriggerEditor) => (
    <SimpleGrid cols={2}>
      <NumberField
        {...form.getInputProps('eventTimerTimeout')}
        label={i18n.__('admin_gametype_triggers_timer_value_caption')}
        placeholder={i18n.__('admin_gametype_triggers_timer_value_placeholder')}
        required
        disabled={isReadOnly}
      />
      <Select
        {...form.getInputProps('eventTimerUnits')}
        label={`${i18n.__('admin_minutes')} / ${i18n.__('admin_seconds')}`}
        allowDeselect={false}
        data={[
          { value: 'minutes', label: i18n.__('admin_minutes') },
          { value: 'seconds', label: i18n.__('admin_seconds') },
        ]}
      />
    </SimpleGrid>
  ),

  code: ({ trigger }: TriggerEditor) =>
    trigger ? (
      <TriggerCode trigger={trigger} />
    ) : (
      <Alert color="gray" icon={<Info aria-hidden />}>
        {i18n.__('admin_qrcode_teaser')}
      </Alert>
    ),

  reuse: (editor: TriggerEditor) =>
    !editor.form.values.eventQuizMode &&
    box(editor, 'eventMultiUse', 'admin_gametype_triggers_reuse_caption', 'admin_gametype_triggers_reuse_help'),

  quiz: (editor: TriggerEditor) => {
    const { eventMultiUse, eventQuizMode } = editor.form.values;
    // Older triggers may be both a quiz and for many uses: then this can be taken away.
    if (eventMultiUse && !eventQuizMode) return null;
    return (
      <>
        {box(editor, 'eventQuizMode', 'admin_gametype_triggers_quiz_mode', 'admin_gametype_triggers_quiz_mode_help')}
        {eventQuizMode && (
          <MultiSelect
            {...editor.form.getInputProps('eventQuizModeProperties')}
            name="eventQuizModeProperties"
            label={i18n.__('admin_gametype_triggers_quiz_mode_property_caption')}
            description={i18n.__('admin_gametype_triggers_quiz_mode_property_select_default')}
            options={numberProperties(editor.gameTypeId)}
            maxOptions={3}
          />
        )}
      </>
    );
  },
} satisfies Record<string, (editor: TriggerEditor) => ReactNode>;

type FieldName = keyof typeof fields;

/** The fields of each kind of trigger, from top to bottom. */
const fieldsOf: Record<TriggerKind, readonly FieldName[]> = {
  latlng: [
    'placement',
    'distances',
    'texts',
    'radius',
    'icon',
    'iconSize',
    'popup',
    'visibleOnMap',
    'active',
    'reuse',
    'quiz',
  ],
  qrcode: ['texts', 'code', 'reuse', 'quiz'],
  timer: ['texts', 'countdown', 'visibleTime', 'reuse', 'quiz'],
  blank: ['texts', 'reuse', 'quiz'],
  manual: ['texts', 'reuse', 'quiz'],
  user: ['texts', 'visibleButton', 'active', 'icon', 'symbol', 'reuse', 'quiz'],
  login: ['quiz'],
};

/** The fields of the kind that the form shows. Call it within an `observer`. */
export const triggerFields = (editor: TriggerEditor): ReactNode =>
  fieldsOf[editor.form.values.eventType].map(name => <Fragment key={name}>{fields[name](editor)}</Fragment>);
