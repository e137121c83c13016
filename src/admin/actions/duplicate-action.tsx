import { Button, Stack } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { KeptDialog } from '#admin/ui/kept-dialog.tsx';
import { MultiSelect } from '#admin/ui/multi-select.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { duplicateGameTypeEventAction } from '#model/content/action-operations.ts';
import type { Action } from '#model/content/actions.ts';
import { useWork } from '#ui/kit/work.ts';
import { showNotice } from '#ui/notices.ts';
import { triggerName } from '../gametype/trigger-signs.tsx';
import { getEvents } from './editing-level.ts';

interface AdminDuplicateActionProps {
  action: Action;
  close(): void;
}

/** Copies an action to the end of other triggers' lists, or of its own. */
export const AdminDuplicateAction = observer(({ action, close }: AdminDuplicateActionProps) => {
  const { _id, gameTypeId, gameTypeEventId, actionType } = action;
  const [chosen, choose] = useState([gameTypeEventId]);
  const { isBusy, run } = useWork();
  // The answers of a quiz never stop at a check.
  const availableEvents = getEvents()
    .filter(({ genericProperties }) => actionType !== 'checkproperty' || !genericProperties.eventQuizMode)
    .map(trigger => {
      const name = triggerName(trigger);
      const isOpen = trigger._id === gameTypeEventId;
      return { value: trigger._id, label: isOpen ? `${name} (${i18n.__('admin_duplicate_action_current')})` : name };
    });

  const duplicate = async () => {
    if (!(await run(() => duplicateGameTypeEventAction(gameTypeId, _id, chosen)))) return;
    showNotice({ kind: 'success', message: i18n.__('admin_change_saved'), options: {} });
    close();
  };
  return (
    <KeptDialog title={i18n.__('admin_duplicate_button')} isOpen close={close}>
      <Stack>
        <MultiSelect
          name="events"
          label={i18n.__('admin_duplicate_select_triggers')}
          required
          options={availableEvents}
          value={chosen}
          onChange={choose}
        />
        <Button ml="auto" loading={isBusy} onClick={() => void duplicate()}>
          {i18n.__('admin_duplicate_button')}
        </Button>
      </Stack>
    </KeptDialog>
  );
});
