/*
 * Scales or checks each chosen picture in the browser, sends the files side by side and hands each
 * resulting address to the caller's `uploadCallback`. A file that fails doesn't stop the others:
 * its reason is gathered and told in one dialog after the last file is through. What is stored
 * comes in through the props; the component itself keeps only whether the gallery is open, and the
 * progress of what is being sent.
 */
import { Button, FileButton, Stack } from '@mantine/core';
import ImageSign from 'lucide-react/icons/image';
import { observer } from 'mobx-react-lite';
import { useRef, useState } from 'react';
import type { ImageUploadsProps } from '#admin/actions/media/media-forms.ts';
import { AdminImageGallery } from '#admin/ui/admin-image-gallery.tsx';
import { KeptDialog } from '#admin/ui/kept-dialog.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { whyFailed } from '#core/i18n/refusals.ts';
import { uploadContent } from '#model/content/author-uploads.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { tell } from '#ui/kit/dialogs.tsx';
import { scaledPicture } from '#ui/scaled-picture.ts';
import { addingButton, MediumRow } from './medium-row.tsx';
import { pictureSize } from './picture-size.ts';
import { useSending } from './sending.ts';
import { SendingProgress } from './sending-progress.tsx';

/**
 * The longest side in pixels that a still picture is scaled to fit; a GIF may have half of it,
 * 1280.
 */
const maxPixels = 2560;

const tooLarge = (pixels: number) => i18n.__('admin_imageupload_error_message', { maxW: pixels, maxH: pixels });

/** The file as it can be sent. Scaling would stop an animation, so that has to be small enough. */
async function readyToSend(file: File): Promise<File> {
  // Whatever goes wrong in scaling is told in the same words. A GIF passes through here as well,
  // so an unreadable one is refused before its size is looked at.
  const scaled = await scaledPicture(file, maxPixels, maxPixels).catch(() => {
    throw new Error(i18n.__('admin_image_unreadable'));
  });
  if (!file.name.includes('.gif')) return scaled;
  const { width, height } = await pictureSize(file);
  // The longer side decides, and the limit itself still passes: 1280 x 900 is sent, 1281 x 200 is
  // refused.
  if (Math.max(width, height) > maxPixels / 2) throw new Error(tooLarge(maxPixels / 2));
  // The file as chosen, not the scaled copy, which is dropped here.
  return file;
}

/** Adds pictures to an action, to a page of it or to a game type, and shows those that it has. */
export const ImageUploads = observer((props: ImageUploadsProps) => {
  const { id = '', readOnly, existingImgFileInfo: images, multi, formData, callbacks } = props;
  const [isOpen, setOpen] = useState(false);
  const { send, progress } = useSending(uploadContent);
  const resetInput = useRef<() => void>(null);
  const isStored = images.length > 0;
  const caption = i18n.__(isStored && !multi ? 'admin_imageupload_change_image' : 'admin_imageupload_add_image');

  const choose = async (chosen: File | File[] | null) => {
    // The author may edit another language by the time the files are there.
    const language = clientState.get(editingLang) ?? '';
    // A set, so that several files refused for the same reason give that reason once.
    const reasons = new Set<string>();
    const addressOf = async (file: File) => {
      const ready = await readyToSend(file);
      // Only failures of sending get these words added; those from `readyToSend` are worded
      // already and pass as they are.
      return send(ready, formData).catch(error => {
        throw new Error(`${whyFailed(error)}. ${tooLarge(2500)}`);
      });
    };
    // Nothing chosen gives an empty list, a single file a list of one. Each promise handles its
    // own failure, so none of them rejects while the loop below still waits for an earlier one.
    const sending = [chosen ?? []].flat().map(file =>
      addressOf(file).catch(error => {
        reasons.add(error.message);
      }),
    );
    // Without this, choosing the same file again would not count as a change, and nothing would be
    // sent.
    resetInput.current?.();
    // The files are sent side by side, and stand in the order in which they were chosen.
    for (const sent of sending) {
      const url = await sent;
      // A failed file has left undefined here and is passed over.
      if (url) callbacks.uploadCallback(url, language, multi);
    }
    if (!reasons.size) return;
    await tell({ kind: 'error', title: i18n.__('admin_imageupload_error_title'), text: [...reasons].join(' ') });
  };

  return (
    <Stack gap={6}>
      <SendingProgress progress={progress} />
      <MediumRow
        medium="image"
        sign={ImageSign}
        isStored={isStored}
        picture={images[0]?.url}
        count={images.length}
        onOpen={() => setOpen(true)}
        onDelete={readOnly || multi ? undefined : () => callbacks.deleteCallback(id, undefined, images[0]?.url)}
      >
        {!readOnly && (
          <FileButton
            accept=".jpg, .png, .gif, image/jpeg"
            name="image"
            multiple={multi}
            resetRef={resetInput}
            onChange={choose}
          >
            {({ onClick }) => (
              <Button {...addingButton(isStored && !multi)} onClick={onClick}>
                {caption}
              </Button>
            )}
          </FileButton>
        )}
      </MediumRow>
      <KeptDialog
        title={i18n.__('admin_media_pictures')}
        isOpen={isOpen && isStored}
        close={() => setOpen(false)}
        size="lg"
      >
        <AdminImageGallery
          images={images}
          actionId={id}
          multi={multi && !readOnly}
          callbacks={callbacks}
          close={() => setOpen(false)}
        />
      </KeptDialog>
    </Stack>
  );
});
