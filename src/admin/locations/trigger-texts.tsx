import { Collapse, Stack, Text, UnstyledButton } from '@mantine/core';
import ChevronDown from 'lucide-react/icons/chevron-down';
import ChevronUp from 'lucide-react/icons/chevron-up';
import { observer } from 'mobx-react-lite';
import { EditingLanguage } from '#admin/ui/editing-language.tsx';
import { FormEnd } from '#admin/ui/form-end.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { TranslatedInput } from '#admin/ui/translated-input.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import { updateGameEventNameDescription } from '#model/places/copied-triggers.ts';
import { reasonOf } from '#platform/shared/failures.ts';
import { tooManyArguments } from '#platform/shared/operation.ts';
import { useWork } from '#ui/kit/work.ts';
import { showNotice } from '#ui/notices.ts';
import { languagesLacking } from '../gametype/editor-texts.ts';
import { editedLanguages, onEdited, textsDraft } from './edited-game.ts';

const Form = observer(({ trigger }: { trigger: TriggerCopy }) => {
  const { isBusy, run } = useWork();
  const stored = { eventName: trigger.eventName, eventDescription: trigger.eventDescription ?? {} };
  const form = useOfficeForm({ about: textsDraft(trigger), stored, isBusy });
  const languages = editedLanguages();
  const { eventName, eventDescription } = form.values;

  const save = (values: typeof stored) =>
    run(async () => {
      const { eventName, eventDescription } = values;
      await onEdited(async (targetId, ofGroup) => {
        const sent = [targetId, trigger._id, eventName, eventDescription, ofGroup] as const;
        try {
          await updateGameEventNameDescription(...sent, form.valuesBefore());
        } catch (refusal) {
          // A server of the release before takes no state from which the author began.
          if (reasonOf(refusal) !== tooManyArguments) throw refusal;
          await updateGameEventNameDescription(...sent);
        }
      });
      form.acknowledge(values);
      showNotice({ kind: 'success', message: i18n.__('admin_change_saved'), options: {} });
    });
  return (
    <form noValidate onSubmit={form.onSubmit(save)}>
      <Stack gap="sm">
        <EditingLanguage languages={languages} empty={languagesLacking(languages, eventName, eventDescription)} />
        <TranslatedInput label={i18n.__('admin_gametype_triggers_name')} {...form.getInputProps('eventName')} />
        <TranslatedInput
          label={i18n.__('admin_gametype_triggers_description_placeholder')}
          long
          {...form.getInputProps('eventDescription')}
        />
        <FormEnd form={form} isBusy={isBusy} />
      </Stack>
    </form>
  );
});

interface TriggerTextsProps {
  trigger: TriggerCopy;
  isOpen: boolean;
  toggle(): void;
}

/** Name and description of a trigger, for the Location or the group alone. */
export const TriggerTexts = observer(({ trigger, isOpen, toggle }: TriggerTextsProps) => {
  const Chevron = isOpen ? ChevronUp : ChevronDown;
  return (
    <div>
      <UnstyledButton className="trigger-texts-toggle" aria-expanded={isOpen} onClick={toggle}>
        <Chevron size={18} aria-hidden />
        {i18n.__('admin_rollout_edit_event_name_advanced')}
        <Text span fz="sm" c="dimmed">
          {i18n.__('admin_rollout_edit_event_name_description')}
        </Text>
      </UnstyledButton>
      <Collapse expanded={isOpen}>
        <Form trigger={trigger} />
      </Collapse>
    </div>
  );
});
