/*
 * Ends the action form with its save, delete and copy controls, all fed by the editor in the
 * context. Deleting asks first and reports a failure in a dialog. Copying first settles unsaved
 * changes through the editor, and then opens the duplicate dialog on the stored action.
 */
import { Button } from '@mantine/core';
import Copy from 'lucide-react/icons/copy';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { DeleteButton, FormEnd } from '#admin/ui/form-end.tsx';
import { isSure } from '#admin/ui/is-sure.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { rulesOf } from '#model/content/action-kinds.ts';
import { removeGameTypeEventAction } from '#model/content/action-operations.ts';
import { tell } from '#ui/kit/dialogs.tsx';
import { useActionEditor } from './action-editor.ts';
import { AdminDuplicateAction } from './duplicate-action.tsx';

async function remove(actionId: string): Promise<void> {
  const isWanted = await isSure(i18n.__('admin_delete_confirmation', { what: i18n.__('admin_action') }));
  if (!isWanted) return;
  // The catch turns a failed removal into a message, so the promise that the button drops with
  // `void` doesn't reject for it.
  await removeGameTypeEventAction(actionId).catch(() =>
    tell({ kind: 'error', title: i18n.__('admin_errors_deleting'), text: i18n.__('admin_errors_tryagain') }),
  );
}

/** The buttons for the whole action. Copies of Locations and groups can only be changed. */
export const ActionButtons = observer(({ isBusy }: { isBusy: boolean }) => {
  const { kind, action, trigger, form, saveFirst, isReadOnly, rollOutMode } = useActionEditor();
  const [isCopying, setCopying] = useState(false);
  // Stands after the hooks, which React needs in the same order on each render.
  if (isReadOnly) return null;

  // The kind comes from the form's values, so choosing `checkproperty` for a new action under a
  // quiz trigger takes saving away at once.
  const isMisplaced = kind === 'checkproperty' && trigger?.genericProperties.eventQuizMode;
  // No field of a stored timer action can change.
  const canSave = !isMisplaced && !(action && rulesOf(kind).target === 'timer');
  const copy = async () => {
    // False means that the question was declined, a field has a fault or the save failed: then no
    // dialog opens, and no copy is made of outdated values.
    if (await saveFirst()) setCopying(true);
  };
  return (
    <FormEnd form={form} isBusy={isBusy} isReadOnly={!canSave}>
      {action && !rollOutMode && (
        <>
          <DeleteButton onClick={() => void remove(action._id)} />
          <Button variant="default" leftSection={<Copy size={16} aria-hidden />} onClick={() => void copy()}>
            {i18n.__('admin_duplicate_action_button_text')}
          </Button>
          {isCopying && <AdminDuplicateAction action={action} close={() => setCopying(false)} />}
        </>
      )}
    </FormEnd>
  );
});
