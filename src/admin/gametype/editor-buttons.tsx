import { Button, Group } from '@mantine/core';
import { i18n } from '#core/i18n/i18n.ts';

interface EditorButtonsProps {
  isSaving: boolean;
  /** Absent for what isn't stored yet. */
  remove?: () => Promise<unknown>;
}

/** The end of an editor's form. */
export const EditorButtons = ({ isSaving, remove }: EditorButtonsProps) => (
  <Group justify="flex-end">
    {remove && (
      <Button variant="subtle" color="red" onClick={() => void remove()}>
        {i18n.__('admin_delete_button')}
      </Button>
    )}
    <Button type="submit" loading={isSaving}>
      {i18n.__('admin_save_button')}
    </Button>
  </Group>
);
