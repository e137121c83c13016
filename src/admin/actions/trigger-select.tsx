import { Select } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { Trigger } from '#model/content/triggers.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { useActionEditor, useField } from './action-editor.ts';
import { getEventById } from './editing-level.ts';

interface TriggerSelectProps {
  /** The field of the form that holds the trigger's id; it may be a path. */
  name: string;
  label: TextKey;
  /** Those that can be chosen. Copies keep what their game type links together. */
  triggers: readonly Trigger[];
  /** The choice is made once, with the action. */
  isFixed?: boolean;
}

/** A trigger that an action leads to. */
export const TriggerSelect = observer(({ name, label, triggers, isFixed }: TriggerSelectProps) => {
  const { form, rollOutMode } = useActionEditor();
  const chosen = getEventById(form.getInputProps(name).value);
  const { disabled, ...field } = useField(name, !chosen && i18n.__('admin_trigger_missing'));
  const cannotChange = rollOutMode || !!isFixed;
  const offered = cannotChange ? [] : triggers;
  return (
    <Select
      {...field}
      label={i18n.__(label)}
      description={!cannotChange && !triggers.length && i18n.__('admin_fireblank_select_trigger_empty')}
      required
      disabled={disabled || cannotChange}
      allowDeselect={false}
      data={[...new Set([...offered, ...(chosen ? [chosen] : [])])].map(trigger => ({
        value: trigger._id,
        label: fieldTranslateByPriority(trigger, 'eventName'),
      }))}
      value={chosen?._id ?? null}
    />
  );
});
