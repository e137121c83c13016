/*
 * Edits the options of a choice as a list in the form, each with a trigger and a text, and below
 * it the trigger of the default option. Fields find their option by its place in the list, as in
 * "options.1.key". Adding and deleting therefore go through change, which replaces the whole list
 * and keeps it at two options or more.
 */
import './choice-picker-form.css';
import { Button } from '@mantine/core';
import Plus from 'lucide-react/icons/plus';
import Trash from 'lucide-react/icons/trash-2';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import type { Option } from '#model/content/actions.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { useActionEditor } from './action-editor.ts';
import { TextsField } from './fields.tsx';
import { blankEvents } from './targets.ts';
import { TriggerSelect } from './trigger-select.tsx';

/** The fewest options: less would be no choice. */
const fewest = 2;

/** The options for players, and the hidden trigger that each fires. Copies keep what their game type says. */
export const ChoicePickerForm = observer(() => {
  const { form, isReadOnly, rollOutMode } = useActionEditor();
  const options = form.values.options ?? [];
  const triggers = blankEvents();
  // With rollOutMode on, options can be neither added nor deleted, and their texts are closed.
  const canChange = !isReadOnly && !rollOutMode;

  const change = (changed: readonly Option[]) => {
    // Blank options fill the list up to the fewest. Deleting the first of two leaves one, so one
    // blank is added and the former second option becomes the first. Deleting one of three adds
    // nothing.
    const lacking = Math.max(fewest - changed.length, 0);
    form.setFieldValue('options', [...changed, ...Array.from({ length: lacking }, () => ({}))]);
    // Errors belong to a place in the list. After a deletion, one at "options.2.key" could show
    // beside an option that it wasn't about.
    form.clearErrors();
  };
  // Counts from 1 and follows the place, so the names of later options shift after a deletion. It
  // also serves as the placeholder of the text.
  const nameOf = (i: number) => `${i18n.__('admin_gametype_actions_choicepicker_option')} ${i + 1}`;

  // From the third option on, the trigger is optional. A text can be written once its option has a
  // trigger, and is then required, so an extra option without a trigger asks for no text.
  return (
    <>
      <div className="choices">
        <div className="choice choices-head" aria-hidden>
          <span>{i18n.__('admin_choicepicker_option_blank_label')}</span>
          <span>{i18n.__('admin_choicepicker_option_option_label')}</span>
        </div>
        {options.map(({ targetEventId }, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two options may lead to the same trigger.
          <fieldset key={i} className="choice" aria-label={nameOf(i)}>
            <TriggerSelect
              name={`options.${i}.targetEventId`}
              label="admin_choicepicker_option_blank_label"
              isInTable
              isOptional={i >= fewest}
              triggers={triggers}
            />
            <TextsField
              name={`options.${i}.key`}
              label="admin_choicepicker_option_option_label"
              isInTable
              placeholder={nameOf(i)}
              disabled={!targetEventId || rollOutMode}
              required={targetEventId && !rollOutMode ? 'admin_choicepicker_option_error_label' : undefined}
            />
            {canChange && (
              <SignButton
                label={`${i18n.__('admin_delete_button')}: ${nameOf(i)}`}
                sign={Trash}
                variant="subtle"
                color="gray"
                size={34}
                onClick={() => change(options.toSpliced(i, 1))}
              />
            )}
          </fieldset>
        ))}
        {canChange && (
          <Button
            variant="default"
            size="xs"
            mt="xs"
            leftSection={<Plus size={16} aria-hidden />}
            onClick={() => change([...options, {}])}
          >
            {i18n.__('admin_choicepicker_option_add')}
          </Button>
        )}
      </div>
      <TriggerSelect
        name="defaultOption.targetEventId"
        label="admin_choicepicker_option_default_label"
        none="admin_choicepicker_option_default_value"
        triggers={triggers}
      />
    </>
  );
});
