import { Button, Select, Stack } from '@mantine/core';
import ArrowRight from 'lucide-react/icons/arrow-right';
import { observer } from 'mobx-react-lite';
import { EditingLanguage } from '#admin/ui/editing-language.tsx';
import { DeleteButton, FormEnd } from '#admin/ui/form-end.tsx';
import { isSure } from '#admin/ui/is-sure.ts';
import { type OfficeForm, useOfficeForm } from '#admin/ui/office-form.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { GameType } from '#model/content/game-types.ts';
import { removeGameTypeEvent, switchTimerToBlankEvent } from '#model/content/trigger-operations.ts';
import type { Trigger, TriggerKind } from '#model/content/triggers.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { focusFirstError } from '#ui/kit/first-error.ts';
import { useWork } from '#ui/kit/work.ts';
import { showNotice } from '#ui/notices.ts';
import { userHasWritePermission } from '#ui/rights.ts';
import { newElement, selectedLangs } from '../editor-state.ts';
import { languagesLacking } from '../editor-texts.ts';
import { saveTrigger, triggersOf } from './save-trigger.ts';
import { triggerFields } from './trigger-fields.tsx';
import { beginsWithPin, errorsOf, isNamed, type TriggerValues, valuesOf } from './trigger-values.ts';

const kinds = (): Record<TriggerKind, string> => ({
  latlng: i18n.__('admin_gametype_triggers_latlng'),
  qrcode: i18n.__('admin_gametype_triggers_qrcode'),
  timer: i18n.__('admin_gametype_triggers_timer'),
  blank: `${i18n.__('admin_gametype_triggers_blank')} (${i18n.__('admin_gametype_triggers_blank_explanation')})`,
  manual: `${i18n.__('admin_gametype_triggers_manual')} (${i18n.__('admin_gametype_triggers_manual_explanation')})`,
  user: `${i18n.__('admin_gametype_triggers_user')} (${i18n.__('admin_gametype_triggers_user_explanation')})`,
  login: i18n.__('admin_gametype_triggers_login'),
});

/** The kinds that a new trigger can have. Only one can fire as teams are made. */
function kindsFor({ _id, genericProperties }: GameType) {
  const hasLogin = triggersOf(_id).some(({ eventType }) => eventType === 'login');
  return Object.entries(kinds())
    .filter(([kind]) => !(kind === 'latlng' && genericProperties.gameTypeNoGps) && !(kind === 'login' && hasLogin))
    .map(([value, label]) => ({ value: value as TriggerKind, label }));
}

interface AdminAddEventProps {
  gameType: GameType;
  /** The stored trigger; without one the form makes a new one. */
  trigger?: Trigger;
  /** Ends the dialog in which a new trigger is made. */
  close?(): void;
}

/** The editor of one trigger. */
export const AdminAddEvent = observer(({ gameType, trigger, close }: AdminAddEventProps) => {
  // The forms on the page have the same fields: this tells them apart.
  const id = trigger?._id ?? 'new-trigger';
  const { isBusy, run } = useWork();
  const kindsForNew = kindsFor(gameType);
  const stored = valuesOf(trigger, kindsForNew[0]?.value ?? 'qrcode');
  const language = clientState.get(editingLang) ?? '';
  const languages = clientState.get(selectedLangs);
  const form: OfficeForm<TriggerValues> = useOfficeForm({
    name: id,
    about: trigger?._id ?? newElement('trigger', gameType._id),
    stored,
    isBusy,
    validate: values =>
      errorsOf(values, language, !!form.files.eventIconId || !!values.eventIconId || beginsWithPin(trigger, values)),
  });
  const { eventType, eventName, eventDescription } = form.values;
  const isReadOnly = !!trigger && !userHasWritePermission(gameType);

  const changeKind = (kind: TriggerKind) =>
    form.setValues({ ...valuesOf(undefined, kind), eventName, eventDescription });

  const save = async (values: typeof form.values) => {
    const { eventIconId: icon } = form.files;
    const isDone = await run(async () => {
      const made = await saveTrigger(gameType._id, trigger, values, form.valuesBefore(), icon, languages);
      form.acknowledge(values, made);
    });
    if (!isDone) return;
    const message = trigger ? i18n.__('admin_change_saved') : i18n.__('admin_trigger_created');
    showNotice({ kind: 'success', message, options: {} });
    close?.();
  };
  const remove = async ({ _id }: Trigger) => {
    const name = fieldTranslateByPriority(trigger, 'eventName') || kinds()[eventType];
    const warning = i18n.__('admin_gametype_triggers_remove_warning', { name });
    if (await isSure(warning)) await run(() => removeGameTypeEvent(_id));
  };
  const switchToBlank = async ({ _id }: Trigger) => {
    const warning = i18n.__('admin_gametype_triggers_timer_to_blank_warning');
    const isWanted = await isSure(warning, i18n.__('admin_gametype_triggers_timer_to_blank'));
    if (isWanted) await run(() => switchTimerToBlankEvent(_id));
  };

  return (
    <form noValidate onSubmit={form.onSubmit(save, focusFirstError(form))}>
      <Stack gap="sm">
        {isNamed(form.values) && (
          <EditingLanguage languages={languages} empty={languagesLacking(languages, eventName, eventDescription)} />
        )}
        {/* Timers without a duration come from older games: no time runs there. */}
        {trigger?.eventType === 'timer' && !trigger.genericProperties.eventTimerTimeout && !isReadOnly && (
          <Button
            variant="light"
            leftSection={<ArrowRight size={16} aria-hidden />}
            onClick={() => void switchToBlank(trigger)}
          >
            {i18n.__('admin_gametype_triggers_timer_to_blank')}
          </Button>
        )}
        <Select
          label={i18n.__('admin_gametype_triggers_triggertype')}
          required={!trigger}
          allowDeselect={false}
          disabled={!!trigger}
          data={trigger ? [{ value: eventType, label: kinds()[eventType] }] : kindsForNew}
          value={eventType}
          onChange={kind => kind && changeKind(kind)}
        />
        {triggerFields({ form, gameTypeId: gameType._id, trigger, isReadOnly, id })}
        {!isReadOnly && (
          <FormEnd form={form} isBusy={isBusy}>
            {trigger && <DeleteButton onClick={() => void remove(trigger)} />}
          </FormEnd>
        )}
      </Stack>
    </form>
  );
});
