/*
 * Shows the row for a stored or missing sound, with the button that sends a file and a dialog that
 * plays it. The sound comes in through the props, and changes go out through the callbacks.
 */
import Music from 'lucide-react/icons/music';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import type { SoundUploadsProps } from '#admin/actions/media/media-forms.ts';
import { KeptDialog } from '#admin/ui/kept-dialog.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { MediumRow } from './medium-row.tsx';
import { SoundFile, SoundPlayer } from './sound-file.tsx';

/** The sound of an action or of a page of it: a file. */
export const SoundUploads = observer(({ id = '', readOnly, existingSound, formData, callbacks }: SoundUploadsProps) => {
  // The player is rendered only while this is true, so closing the dialog removes the audio
  // element, and playback ends with it.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <MediumRow
        medium="sound"
        sign={Music}
        isStored={!!existingSound}
        onOpen={() => setOpen(true)}
        onDelete={readOnly ? undefined : () => callbacks.deleteCallback(id)}
      >
        {!readOnly && <SoundFile isStored={!!existingSound} formData={formData} callbacks={callbacks} />}
      </MediumRow>
      <KeptDialog title={i18n.__('admin_media_sound')} isOpen={isOpen && !!existingSound} close={() => setOpen(false)}>
        {isOpen && existingSound?.url && <SoundPlayer url={existingSound.url} />}
      </KeptDialog>
    </>
  );
});
