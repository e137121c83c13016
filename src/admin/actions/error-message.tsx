import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { EditingLanguage } from '#admin/ui/editing-language.tsx';
import { textsReady } from '#core/i18n/i18n.ts';
import { followedByTrigger } from '#model/content/failure-trigger.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { selectedLangs } from '../gametype/editor-state.ts';
import { languagesLacking } from '../gametype/editor-texts.ts';
import { useActionEditor } from './action-editor.ts';
import { defaultErrorMessage } from './default-texts.ts';
import { getProperties } from './editing-level.ts';
import { Choice, TextsField } from './fields.tsx';
import { blankEvents } from './targets.ts';
import { TriggerSelect } from './trigger-select.tsx';

/** When a hidden trigger follows where teams may try again. */
const follows = {
  'last try': 'admin_fireblank_after_last_try',
  'each failure': 'admin_fireblank_after_each_failure',
  'end of time': 'admin_fireblank_after_time',
} as const;

/** The message after a refused answer or a failed check, and the trigger that may fire then. */
export const ErrorMessage = observer(() => {
  const { form, kind, trigger, rollOutMode } = useActionEditor();
  const { errorMessageSetting, errorMessage } = form.values;
  const languages = clientState.get(selectedLangs);
  const language = clientState.get(editingLang) ?? '';
  const property = getProperties().find(({ _id }) => _id === form.values.property);
  const standard = defaultErrorMessage(form.values, property, language);
  const lacking = languagesLacking(languages, errorMessage);
  // The standard texts are those that the server writes to teams: they come when they are needed.
  useEffect(() => void textsReady('server'), []);

  return (
    <>
      <Choice
        name="errorMessageSetting"
        label="admin_gametype_actions_check_error_caption"
        options={[
          ['default', () => standard],
          ['custom', 'admin_gametype_actions_errormessage_custom'],
          ...(trigger?.genericProperties.eventQuizMode
            ? []
            : [['blank', 'admin_gametype_actions_error_fire_blank', rollOutMode] as const]),
          ['hidden', 'admin_gametype_actions_errormessage_hidden'],
        ]}
      />
      {errorMessageSetting === 'custom' && (
        <>
          <EditingLanguage languages={languages} empty={lacking.length < languages.length ? lacking : []} />
          <TextsField
            name="errorMessage"
            label="admin_gametype_actions_errormessage_custom"
            placeholder={standard}
            required="admin_gametype_actions_errormessage_empty_warning"
          />
        </>
      )}
      {errorMessageSetting === 'blank' && (
        <TriggerSelect
          name="errorEventId"
          label="admin_fireblank_select_trigger"
          help={
            kind !== 'checkproperty' && form.values.retryAllowed ? follows[followedByTrigger(form.values)] : undefined
          }
          triggers={blankEvents()}
        />
      )}
    </>
  );
});
