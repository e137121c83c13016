/*
 * Holds the form for a new tracker and carries out the whole chain behind it. The name and type
 * are form values, while the picture is kept among the form's files. A save measures the picture,
 * uploads a thumbnail and the picture itself, creates the tracker, and then compiles and rates the
 * image target. The order matters, since each step needs what the earlier ones returned. useWork
 * tells whether a save is running, and useSending how far an upload has got.
 */
import { NativeSelect, Stack, Text, TextInput } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { FormEnd } from '#admin/ui/form-end.tsx';
import { type OfficeForm, useOfficeForm } from '#admin/ui/office-form.ts';
import { showOwnPartition } from '#admin/ui/shown-partition.ts';
import { SimpleFilePicker } from '#admin/ui/simple-file-picker.tsx';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { whyFailed } from '#core/i18n/refusals.ts';
import { matchesPattern } from '#core/patterns.ts';
import { asTyped } from '#core/typed-text.ts';
import { uploadARImage } from '#model/content/author-uploads.ts';
import { createARItem, updateARItemMindFile } from '#model/office/tracker-operations.ts';
import { focusFirstError } from '#ui/kit/first-error.ts';
import { useWork } from '#ui/kit/work.ts';
import { showNotice } from '#ui/notices.ts';
import { scaledPicture } from '#ui/scaled-picture.ts';
import { compileTracker } from './image-target-compiler.ts';
import { pictureSize } from './picture-size.ts';
import { useSending } from './sending.ts';
import { SendingProgress } from './sending-progress.tsx';

interface NewTracker {
  name: string;
  type: string;
}

/** Makes a tracker of a picture: stores it, compiles it for phones and rates it. */
export const ARAddItem = observer(({ close }: { close(): void }) => {
  const { isBusy, run } = useWork();
  const { send, progress } = useSending(uploadARImage);
  const form: OfficeForm<NewTracker> = useOfficeForm<NewTracker>({
    about: 'new tracker',
    isBusy,
    stored: { name: '', type: 'image-tracking' },
    // The picture isn't one of the values that validate receives, so it is looked up in the form's
    // files.
    validate: ({ name }) => ({
      name: !matchesPattern('wikitude_target_name', name) && i18n.__('admin_ar_name_error_text'),
      picture: !form.files.picture && i18n.__('admin_fileupload_fileselect_hint'),
    }),
  });
  const { chosen: picture, onChange: choosePicture } = form.getFileProps('picture');

  const save = async (tracker: NewTracker) => {
    const { name, type } = tracker;
    if (!(picture instanceof File)) return;
    // Measured before anything is sent: if this fails, nothing has been stored yet.
    const { width, height } = await pictureSize(picture);
    const thumbnail = await send(await scaledPicture(picture, 300, 300), { type: 'trackerThumb' });
    const address = await send(picture, { type: 'trackerImage' });
    // The tracker must exist before compiling, because its id becomes the name of the compiled
    // file and the key for the update below.
    const trackerId = await createARItem(name, type, thumbnail, address, width, height);
    try {
      const { mindFileUrl, rating } = await compileTracker(picture, trackerId);
      await updateARItemMindFile(trackerId, mindFileUrl, rating);
    } catch (error) {
      // By now the tracker is stored, only without an image target. The message says so with the
      // reason, and the overview of trackers offers to convert such ones later.
      throw new Error(i18n.__('admin_ar_unfinished', { reason: whyFailed(error) }));
    }
    // Reached only when every step has succeeded. After a failure the dialog stays open and the
    // error goes to run.
    form.acknowledge(tracker);
    close();
    showOwnPartition();
    showNotice({ kind: 'success', message: asTyped(`${fixed.trackerAdded} ${trackerId}`), options: {} });
  };

  // Values that fail validation never reach save; the first field with an error gets the focus
  // instead. noValidate turns off the browser's own checks, so that the form's messages are the
  // ones shown.
  return (
    <form onSubmit={form.onSubmit(tracker => void run(() => save(tracker)), focusFirstError(form))} noValidate>
      <Stack>
        <TextInput
          {...form.getInputProps('name')}
          label={i18n.__('admin_ar_name_caption')}
          placeholder={i18n.__('admin_ar_name_placeholder')}
          required
          maxLength={14}
        />
        <NativeSelect
          {...form.getInputProps('type')}
          label={i18n.__('admin_ar_type_caption')}
          data={[{ value: 'image-tracking', label: fixed.imageTracking }]}
        />
        <SimpleFilePicker
          label={i18n.__('admin_ar_tracking_image_label')}
          buttonText={i18n.__('admin_ar_tracking_image_file_select_button')}
          fileTypeExtensions=".png, .jpg"
          fileTypeMimeTypes={['image/jpeg', 'image/png']}
          maxFileSize={3}
          error={form.errors.picture}
          chosen={picture}
          selectedHandler={choosePicture}
        />
        <SendingProgress progress={progress} />
        {isBusy && (
          <Text role="status" c="dimmed" fz="sm">
            {progress === undefined ? fixed.processing : fixed.uploading}
          </Text>
        )}
        <FormEnd form={form} isBusy={isBusy} />
      </Stack>
    </form>
  );
});
