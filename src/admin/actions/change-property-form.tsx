/*
 * Edits the points per property as one record in the form, quizModePropertiesWithValues, with
 * property ids as keys. A property without points has no entry. The operator and the amount of a
 * row both write through change, which replaces the record, and the rows are drawn from it again.
 */
import { Fieldset, Group, Select, Text } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { NumberField } from '#admin/ui/number-field.tsx';
import { Quiet } from '#admin/ui/quiet.tsx';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { rulesOf } from '#model/content/action-kinds.ts';
import type { PropertyChange } from '#model/content/actions.ts';
import { useActionEditor } from './action-editor.ts';
import { read } from './action-summary.ts';
import { getProperties } from './editing-level.ts';

/**
 * Exists in the select alone: choosing it removes the property's entry, so it never reaches the
 * record.
 */
const none = 'none';
const operators = [
  { value: none, label: fixed.notAvailable },
  { value: 'sum', label: '+' },
  { value: 'dif', label: '-' },
] as const;

/** The points that an answer brings in a quiz, for each property that the quiz is about. */
export const ChangePropertyForm = observer(() => {
  const { kind, action, trigger, form, isReadOnly } = useActionEditor();
  const { eventQuizMode, eventQuizModeProperties = [] } = trigger?.genericProperties ?? {};
  // Taken from the stored action, not from the form. Otherwise the fields of an action that asks
  // nothing would vanish as soon as its last points were taken away.
  const stored = action?.genericProperties.quizModePropertiesWithValues ?? {};
  // Actions of other kinds ask nothing, but older ones may bring points, too.
  const canCount = rulesOf(kind).asks || Object.keys(stored).length > 0;
  // Rows follow the order of getProperties, and ids in the quiz that it doesn't return get no row.
  const properties = getProperties().filter(({ _id }) => eventQuizModeProperties.includes(_id));
  if (!eventQuizMode || !canCount || !properties.length) return null;

  const { quizModePropertiesWithValues: changes = {}, property } = form.values;
  // A property that the action itself changes is counted already.
  const blocked = rulesOf(kind).property && property;
  // Takes the entry out first, then puts the changed one back, or leaves it out when undefined is
  // given. The other properties keep their entries.
  const change = (id: string, changed: PropertyChange | undefined) => {
    const { [id]: _, ...others } = changes;
    form.setFieldValue('quizModePropertiesWithValues', changed ? { ...others, [id]: changed } : others);
  };
  return (
    <Fieldset legend={i18n.__('admin_gametype_actions_quizmode_properties_label')}>
      <Quiet>{i18n.__('admin_gametype_actions_quizmode_properties_panel')}</Quiet>
      {properties.map(({ _id, propertyName }) => {
        const name = read(propertyName);
        // A blocked property shows as having no points, even if the record holds some for it; that
        // entry stays as it is.
        const { operator, value }: PropertyChange = (_id !== blocked && changes[_id]) || {};
        // The amount opens once an operator is chosen, since each amount is written together with
        // it. Going from + to - keeps the amount: { operator: 'sum', value: 5 } becomes {
        // operator: 'dif', value: 5 }. An emptied field is stored as 0.
        return (
          <Group key={_id} gap="xs" mt="xs" wrap="nowrap">
            <Text fz="sm" flex={1} miw={0} truncate>
              {name}
            </Text>
            <Select
              aria-label={name}
              w={80}
              disabled={isReadOnly || _id === blocked}
              allowDeselect={false}
              data={operators}
              value={operator ?? none}
              onChange={chosen =>
                change(_id, chosen === 'sum' || chosen === 'dif' ? { ...changes[_id], operator: chosen } : undefined)
              }
            />
            <NumberField
              aria-label={`${name}: ${i18n.__('admin_gametype_actions_quizmode_value')}`}
              w={100}
              disabled={isReadOnly || !operator}
              withParts
              value={(typeof value !== 'boolean' && value) || ''}
              onChange={typed => change(_id, { operator, value: typed || 0 })}
            />
          </Group>
        );
      })}
    </Fieldset>
  );
});
