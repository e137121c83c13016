/*
 * Edits one action, stored or new, and shares the form with its fields through a context. Fields
 * register their faults in a map that validation reads; a submit, a media change or a copy then
 * leads to the same save, which sends the values to the model and acknowledges them in the form. A
 * ref to the running save keeps saves from overlapping. The home and the start values are fixed on
 * the first render, while the stored action is read anew on each one.
 */
import { Select, Stack } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { type FormEvent, Fragment, type RefObject, useRef, useState } from 'react';
import { readDraft } from '#admin/ui/drafts.ts';
import { EditingLanguage } from '#admin/ui/editing-language.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { chosenCustomer } from '#admin/ui/shown-partition.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { ActionHome } from '#model/content/action-home.ts';
import { hasTexts } from '#model/content/action-texts.ts';
import type { Action, ActionKind } from '#model/content/actions.ts';
import { GameTypes } from '#model/content/game-types.ts';
import { Games } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { ask } from '#ui/kit/dialogs.tsx';
import { focusFirstError } from '#ui/kit/first-error.ts';
import { useWork } from '#ui/kit/work.ts';
import { currentPage } from '#ui/navigation.ts';
import { showNotice } from '#ui/notices.ts';
import { userHasWritePermission } from '#ui/rights.ts';
import { activeAction, activeEvent, selectedLangs } from '../gametype/editor-state.ts';
import { ActionButtons } from './action-buttons.tsx';
import { type ActionEditor, ActionEditorContext, type Fault } from './action-editor.ts';
import { type ActionValues, textsDiffer, valuesOf } from './action-values.ts';
import { ChangePropertyForm } from './change-property-form.tsx';
import { draftName, editedHome, getActions, getEventById, newActionOf } from './editing-level.ts';
import { forms } from './forms.tsx';
import { lackingLanguages } from './lacking-languages.ts';
import { startValues, turnedInto } from './new-action.ts';
import { offeredKinds } from './offered-kinds.ts';
import { PushAction } from './push-action.tsx';
import { addAction } from './save-action.ts';

/** The game type or Location that owns the action. */
const owned = ({ gameTypeId }: Action, home: ActionHome) =>
  home.level === 'gameType' ? GameTypes.live.findOne(gameTypeId) : Games.live.findOne(currentPage().params._id ?? '');

interface AdminAddActionProps {
  /** The stored action; without one the form makes a new action of the open trigger. */
  action?: Action;
  /** Ends the dialog in which a new action is made. */
  close?(): void;
}

/** The editor of one action, whatever its kind, at the level that the page edits. */
export const AdminAddAction = observer(({ action, close }: AdminAddActionProps) => {
  const { isBusy, run } = useWork();
  // One map for the life of the form, changed in place by `useField`. It holds refs, so validation
  // sees each field's latest fault without a new registration.
  const [faults] = useState(() => new Map<string, RefObject<Fault>>());
  const _language = clientState.get(editingLang) ?? '';
  const languages = clientState.get(selectedLangs);
  // A stored action names its own trigger; a new one belongs to the trigger that is open.
  const trigger = getEventById(action?.gameTypeEventId ?? clientState.get(activeEvent));
  // `editedHome` is passed uncalled, so React runs it for the first render and keeps the result: a
  // save that ends after the page has moved on still goes to the home where the form began.
  const [home] = useState(editedHome);
  const isReadOnly = !!action && !userHasWritePermission(owned(action, home));
  const rollOutMode = home.level !== 'gameType';

  // The name under which a draft is kept. For a new action it comes from the trigger, so drafts
  // for two triggers stay apart.
  const about = action ? draftName(action, home) : newActionOf(trigger?._id ?? '');
  // It begins with the first property: a draft keeps that one, whatever others have put first or removed since.
  const [start] = useState(() => readDraft<ActionValues>(about)?.before ?? startValues('changeproperty'));
  const stored = action ? valuesOf(action) : start;
  const form = useOfficeForm({
    name: action?._id ?? 'new-action',
    about,
    stored,
    isBusy,
    // Turns the map into an object of faults by path. Fields leave the map when they unmount, so a
    // fault in a field of a kind chosen earlier can't block the save.
    validate: () => Object.fromEntries([...faults].map(([path, fault]) => [path, fault.current])),
  });
  const kind = form.values.actionType;

  const changeKind = (chosen: ActionKind) => {
    form.setValues(turnedInto(chosen, form.getValues()));
    form.clearErrors();
  };

  // Sends the form as it stands, without validation, and gives whether it was stored. On failure
  // the notice, the acknowledgement and the closing are all skipped, so the input stays open.
  const saveNow = async () => {
    const values = form.getValues();
    const isDone = await run(() =>
      addAction(values, action, {
        home,
        trigger,
        languages,
        icon: form.files.changeTeamIconId,
        before: form.valuesBefore(),
      }),
    );
    if (!isDone) return false;
    // Acknowledges the values that were sent, not a later reading. A new action has no id here
    // yet, so the last one of its trigger's list is taken: with a and b stored before, c.
    form.acknowledge(values, action ? undefined : getActions(trigger?._id).at(-1)?._id);
    showNotice({ kind: 'success', message: i18n.__('admin_change_saved'), options: {} });
    close?.();
    return true;
  };

  const saving = useRef<Promise<unknown>>(undefined);
  // The loop looks again after each wait, because several callers may wake together. If B and C
  // wait for A, B starts its save and sets the ref before C resumes; C then finds B's promise and
  // waits once more.
  const save = async () => {
    while (saving.current) await saving.current;
    const saved = saveNow().finally(() => {
      saving.current = undefined;
    });
    // Set before the `finally` above can clear it, as promise callbacks run after the current
    // code.
    saving.current = saved;
    return saved;
  };

  // Gives true at once if nothing is unsaved. Otherwise it takes consent, fields without faults
  // and a save that succeeds; a fault moves the focus to its field and gives false.
  const saveFirst = async () => {
    if (!form.isUnsaved) return true;
    const isWanted = await ask({
      title: i18n.__('admin_save_confirmation'),
      confirm: i18n.__('admin_save_button'),
      cancel: i18n.__('admin_cancel_button'),
    });
    if (!isWanted) return false;
    const { errors, hasErrors } = form.validate();
    if (hasErrors) focusFirstError(form)(errors);
    return !hasErrors && save();
  };

  const submit = (event: FormEvent<HTMLFormElement>) => {
    // The dialogs of media have forms of their own, whose events pass through here.
    if (event.target !== event.currentTarget) return;
    // A submit during a running save joins it instead of queueing another, so a double click
    // stores once. Calling `save` directly would wait and store again.
    form.onSubmit(() => void (saving.current ?? save()), focusFirstError(form))(event);
  };

  const editor: ActionEditor = {
    kind,
    home,
    action,
    trigger,
    form,
    isReadOnly,
    rollOutMode,
    faults,
    // Compares with the action as it is stored at the time of the call. A new or removed action
    // isn't found and gives false.
    stateChanged: () => {
      const now = getActions(action?.gameTypeEventId, home).find(({ _id }) => _id === action?._id);
      return !!now && textsDiffer(valuesOf(now), form.getValues());
    },
    save,
    saveFirst,
  };
  // The fields are keyed by kind: another choice mounts them afresh, which also exchanges their
  // entries in the map of faults.
  return (
    <ActionEditorContext value={editor}>
      <form noValidate onSubmit={submit}>
        <Stack gap="sm">
          {action && !rollOutMode && !isReadOnly && clientState.get(activeAction) === action._id && (
            <PushAction key={chosenCustomer()} action={action} />
          )}
          {!action && (
            <Select
              label={i18n.__('admin_gametype_actions_actiontype')}
              required
              searchable
              maxDropdownHeight={400}
              allowDeselect={false}
              data={offeredKinds(GameTypes.live.findOne(trigger?.gameTypeId))}
              value={kind}
              onChange={chosen => chosen && changeKind(chosen)}
            />
          )}
          {hasTexts(kind) && <EditingLanguage languages={languages} empty={lackingLanguages(form.values, languages)} />}
          <Fragment key={kind}>{forms[kind]}</Fragment>
          <ChangePropertyForm />
          <ActionButtons isBusy={isBusy} />
        </Stack>
      </form>
    </ActionEditorContext>
  );
});
