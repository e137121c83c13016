/*
 * Sends one chosen MP3 file and plays a stored one. The chosen file is measured against the limit
 * of `uploadSound` before anything is sent; then its address goes to `uploadCallback`, with the
 * language that was being edited when the file was chosen. Progress from `useSending` drives both
 * the bar and the loading state of the button.
 */
import { Button, FileButton } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import type { SoundUploadsProps } from '#admin/actions/media/media-forms.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { uploadSound } from '#model/content/author-uploads.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { tell, tellFailure } from '#ui/kit/dialogs.tsx';
import { addingButton } from './medium-row.tsx';
import { useSending } from './sending.ts';
import { SendingProgress } from './sending-progress.tsx';

/**
 * The address is the key, so another sound gets a new audio element instead of taking over the
 * state of the old one.
 */
export const SoundPlayer = observer(({ url }: { url: string }) => (
  // biome-ignore lint/a11y/useMediaCaption: authors write what matters into the text beside it.
  <audio key={url} src={url} controls style={{ display: 'block', width: '100%' }}>
    {fixed.noAudio}
  </audio>
));

type SoundFileProps = Pick<SoundUploadsProps, 'formData' | 'callbacks'> & { isStored: boolean };

/** The button that sends an MP3 file. */
export const SoundFile = observer(({ isStored, formData, callbacks }: SoundFileProps) => {
  const { send, progress } = useSending(uploadSound);
  const resetInput = useRef<() => void>(null);

  const choose = async (file: File | null) => {
    if (!file) return;
    const language = clientState.get(editingLang) ?? '';
    // Comes before the size check, so that a refused file can be chosen again, too.
    resetInput.current?.();
    // A file of exactly the limit passes. The message counts a megabyte as 1,000,000 bytes.
    if (file.size > uploadSound.maxBytes) {
      const text = i18n.__('admin_soundupload_error_message', { maxMB: uploadSound.maxBytes / 1_000_000 });
      return tell({ kind: 'error', title: i18n.__('admin_soundupload_error_title'), text });
    }
    // `tellFailure` stands as the second argument and so hears only of failed sending, not of an
    // error thrown by `uploadCallback`.
    await send(file, formData).then(url => callbacks.uploadCallback(url, language), tellFailure);
  };

  return (
    <>
      <FileButton accept=".mp3" name="sound" resetRef={resetInput} onChange={choose}>
        {({ onClick }) => (
          <Button {...addingButton(isStored)} onClick={onClick} loading={progress !== undefined}>
            {i18n.__(isStored ? 'admin_soundupload_change_sound' : 'admin_soundupload_add_sound')}
          </Button>
        )}
      </FileButton>
      <SendingProgress progress={progress} />
    </>
  );
});
