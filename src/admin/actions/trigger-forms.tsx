import { Alert } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { MultiSelect } from '#admin/ui/multi-select.tsx';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { longestTimeoutSeconds } from '#model/content/action-limits.ts';
import type { ActionKind } from '#model/content/actions.ts';
import { useActionEditor, useField } from './action-editor.ts';
import { read, stateText } from './action-summary.ts';
import { Opening, opensDirect, Title } from './assignment-fields.tsx';
import { getProperties } from './editing-level.ts';
import { Choice, type Option, TextsField, TypedField } from './fields.tsx';
import { MediaSection } from './media/media-section.tsx';
import { chosenTargets, concernsOneTeam, takesSeveral, targetsFor } from './targets.ts';
import { timeText } from './time-limits.ts';
import { TriggerSelect } from './trigger-select.tsx';

interface TargetProps {
  label: TextKey;
  /** The text for all triggers, where a new action can be made for several at once. */
  several?: TextKey;
}

const SeveralTargets = observer(({ label }: TargetProps) => {
  const { kind, form } = useActionEditor();
  const chosen = [chosenTargets(form.values) ?? []].flat();
  return (
    <MultiSelect
      {...useField('targetEventId', !chosen.length && i18n.__('admin_changelatlng_select_triggers_error'))}
      value={chosen}
      name="events"
      label={i18n.__(label)}
      required
      selectAll
      selectAllLabel={i18n.__('admin_select_all')}
      options={targetsFor(kind).map(({ _id, eventName }) => ({ value: _id, label: read(eventName) }))}
    />
  );
});

/** The trigger on which the action works; a stored action keeps it. */
const Target = observer(({ label, several }: TargetProps) => {
  const { action, kind } = useActionEditor();
  return !action && several && takesSeveral(kind) ? (
    <SeveralTargets label={several} />
  ) : (
    <TriggerSelect
      name="targetEventId"
      label={label}
      triggers={targetsFor(kind)}
      missing={kind === 'fireblank' ? undefined : 'admin_trigger_none'}
      isFixed={!!action}
    />
  );
});

const teams: readonly Option[] = [
  ['team', 'admin_changelatlng_applies_to_user'],
  ['group', 'admin_changelatlng_applies_to_all'],
];

/** The teams whose game the action changes. */
export const AppliesTo = observer(({ isFixed }: { isFixed?: boolean }) => {
  const { form, trigger } = useActionEditor();
  return (
    !concernsOneTeam(form.values, trigger) && (
      <Choice
        name="appliesTo"
        label="admin_changelatlng_applies_to"
        required
        otherwise="team"
        disabled={isFixed}
        options={teams}
      />
    )
  );
});

/** The state that the action brings, in the words of its kind. */
export const State = observer(({ name, label }: { name: 'value' | 'visible'; label: TextKey | (() => string) }) => {
  const { kind } = useActionEditor();
  return (
    <Choice
      name={name}
      label={label}
      required
      otherwise={false}
      options={[true, false].map(isOn => [isOn, () => stateText(kind, isOn)])}
    />
  );
});

/** The seconds after which the new activity counts. */
const Timeout = observer(() => {
  const { kind, form } = useActionEditor();
  const seconds = Number(form.values.timeout);
  const isTooLong = seconds > longestTimeoutSeconds;
  return (
    <>
      <TypedField
        name="timeout"
        label={() => fixed.timeout}
        placeholder="admin_change_active_timeout_default"
        pattern="integer"
        max={longestTimeoutSeconds}
        error={() =>
          isTooLong
            ? i18n.__('admin_change_active_timeout_max', { max: longestTimeoutSeconds })
            : i18n.__('admin_error_numeric')
        }
      />
      {seconds > 0 && !isTooLong && (
        <Alert color="gray">
          {i18n.__('admin_change_active_explanation', {
            state: stateText(kind, form.values.value === true),
            timeout: timeText(seconds),
          })}
        </Alert>
      )}
    </>
  );
});

/** Fires a hidden trigger for the own team, or for one that its players pick. */
const FireBlank = observer(() => {
  const { form } = useActionEditor();
  return (
    <>
      <Target label="admin_fireblank_select_trigger" />
      <Choice
        name="appliesTo"
        label="admin_changelatlng_applies_to"
        required
        otherwise="self"
        options={[
          ['self', 'admin_fireblank_applies_to_self'],
          ['other', 'admin_fireblank_applies_to_other'],
        ]}
      />
      {form.values.appliesTo === 'other' && (
        <>
          <Choice
            name="visibleProperty"
            label="admin_fireblank_property_caption"
            required
            otherwise="none"
            options={[
              ['none', 'admin_fireblank_property_none'],
              ...getProperties('number', true).map(({ _id, propertyName }) => [_id, () => read(propertyName)] as const),
            ]}
          />
          <Title />
          <TextsField name="message" label="message" long required="admin_sendmessage_error_text" />
          <MediaSection />
          <Opening />
        </>
      )}
    </>
  );
});

const Compass = observer(() => {
  const { form } = useActionEditor();
  return (
    <>
      <Target label="admin_changelatlng_select_trigger" />
      <State name="value" label="admin_changelatlngcompass_caption" />
      {form.values.value === true && (
        <>
          <Title />
          {opensDirect}
        </>
      )}
      <AppliesTo />
    </>
  );
});

const timer = <Target label="admin_starttimer_select_trigger" />;
const places = <Target label="admin_changelatlng_select_trigger" several="admin_changelatlng_select_triggers" />;
const buttons = (
  <>
    <Target label="admin_changeuser_select_trigger" several="admin_changeuser_select_triggers" />
    <State name="value" label="admin_changelatlng_active_caption" />
    <AppliesTo isFixed />
  </>
);

export const triggerForms = {
  starttimer: timer,
  pausetimer: timer,
  stoptimer: timer,
  fireblank: <FireBlank />,
  changelatlngvisible: (
    <>
      {places}
      <State name="value" label="admin_changelatlng_visible_caption" />
      <AppliesTo />
    </>
  ),
  changelatlngactive: (
    <>
      {places}
      <State name="value" label="admin_changelatlng_active_caption" />
      <AppliesTo />
      <Timeout />
    </>
  ),
  changelatlngactivevisible: (
    <>
      {places}
      <State name="value" label="admin_changelatlng_activevisible_caption" />
      <AppliesTo />
    </>
  ),
  placeuserlatlng: places,
  changelatlngcompass: <Compass />,
  changeuserbuttonvisible: buttons,
  changeuserbuttonactive: (
    <>
      {buttons}
      <Timeout />
    </>
  ),
  changeuserbuttonactivevisible: buttons,
  changeallvisibleinactive: (
    <Choice
      name="changeAllVisibleInactiveValueTo"
      label={() => fixed.allVisibleInactive}
      required
      otherwise="active"
      options={[
        ['active', 'admin_active'],
        ['invisible', 'admin_invisible'],
      ]}
    />
  ),
} satisfies Partial<Record<ActionKind, ReactNode>>;
