import { Select } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { Trigger } from '#model/content/triggers.ts';
import { useActionEditor, useField } from './action-editor.ts';
import { read } from './action-summary.ts';
import type { PlaceOf } from './action-values.ts';
import { getEventById } from './editing-level.ts';

interface TriggerSelectProps {
  /** The field of the form that holds the trigger's id. */
  name: 'targetEventId' | PlaceOf<string>;
  label: TextKey;
  /** The triggers that can be chosen. Copies keep what their game type links together. */
  triggers: readonly Trigger[];
  help?: TextKey;
  /** The text that says that there are no triggers. */
  missing?: TextKey;
  /** The choice is made once, with the action. */
  isFixed?: boolean;
  /** The field may stay empty. */
  isOptional?: boolean;
  /** The text of the option for no trigger. */
  none?: TextKey;
  /** The field stands in a table whose head has the label. */
  isInTable?: boolean;
}

const nothing = 'none';

/** A trigger that an action leads to. */
export const TriggerSelect = observer((props: TriggerSelectProps) => {
  const { name, label, help, triggers, missing = 'admin_fireblank_select_trigger_empty', none, isInTable } = props;
  const { form, rollOutMode } = useActionEditor();
  const id: string | undefined = form.getInputProps(name).value;
  const chosen = getEventById(id);
  const cannotChange = rollOutMode || !!props.isFixed;
  // Another author may have removed it since the form was begun.
  const isGone = !!id && !chosen && !cannotChange;
  // A choice that can't be made here doesn't keep the form from being saved.
  const required = !none && !props.isOptional && !cannotChange;
  const fault = isGone ? 'admin_gametype_actions_error_gone' : required && !chosen && 'admin_trigger_missing';
  const { disabled, onChange, ...field } = useField(name, fault && i18n.__(fault));
  const offered = cannotChange ? [] : triggers;
  return (
    <Select
      {...field}
      {...(isInTable
        ? { 'aria-label': i18n.__(label), placeholder: i18n.__('admin_trigger_missing') }
        : { label: i18n.__(label) })}
      description={!isInTable && ((!cannotChange && !triggers.length && i18n.__(missing)) || (help && i18n.__(help)))}
      required={required}
      disabled={disabled || cannotChange}
      allowDeselect={false}
      data={[
        ...(none ? [{ value: nothing, label: i18n.__(none) }] : []),
        ...[...new Set([...offered, ...(chosen ? [chosen] : [])])].map(trigger => ({
          value: trigger._id,
          label: read(trigger.eventName),
        })),
      ]}
      value={chosen?._id ?? (none && !isGone ? nothing : null)}
      onChange={id => onChange(id === nothing ? undefined : id)}
    />
  );
});
