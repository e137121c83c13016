/*
 * Lets an author upload or delete the overlay picture and keeps the form's `gameTypeOverlayImage`
 * in step with it. With an id, each change goes to the server first and then into the form,
 * followed by a notice. Without an id only the form changes, and no notice claims that something
 * was saved.
 */
import { Input } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { ImageUploads } from '#admin/media/image-uploads.tsx';
import { isSure } from '#admin/ui/is-sure.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { removeGameTypeOverlayImage, updateGameTypeOverlayImage } from '#model/content/game-type-operations.ts';
import { useWork } from '#ui/kit/work.ts';
import { showNotice } from '#ui/notices.ts';
import type { GameTypeForm } from './settings-form.tsx';

interface OverlayImageProps {
  /** Absent before the first save, which then stores the picture too. */
  gameTypeId: string | undefined;
  form: GameTypeForm;
}

/** The picture on which a game without positions is played. For a stored game type it is stored at once. */
export const OverlayImage = observer(({ gameTypeId, form }: OverlayImageProps) => {
  const { run } = useWork();
  const { gameTypeOverlayImage: image } = form.values;

  const store = (url: string) =>
    run(async () => {
      // The order matters: if this call fails, the lines after it are skipped, so the form keeps
      // the former picture and no success is reported.
      if (gameTypeId) await updateGameTypeOverlayImage(gameTypeId, { url });
      form.setFieldValue('gameTypeOverlayImage', { url });
      if (gameTypeId) showNotice({ kind: 'success', message: i18n.__('admin_image_saved'), options: {} });
    });
  const remove = async () => {
    // The question comes before `run`, so a refusal ends here without any work having been
    // started.
    if (!(await isSure(i18n.__('admin_gametype_noGps_overlay_delete_warning')))) return;
    await run(async () => {
      if (gameTypeId) await removeGameTypeOverlayImage(gameTypeId);
      // Undefined empties the list of existing pictures below, which is built only when the image
      // has a url.
      form.setFieldValue('gameTypeOverlayImage', undefined);
      if (gameTypeId) showNotice({ kind: 'success', message: i18n.__('admin_image_deleted'), options: {} });
    });
  };

  return (
    <Input.Wrapper label={i18n.__('admin_gametype_noGps_overlay')} labelElement="div">
      <ImageUploads
        id={gameTypeId}
        readOnly={false}
        existingImgFileInfo={image?.url ? [image] : []}
        formData={{ gameTypeId }}
        callbacks={{ uploadCallback: url => void store(url), deleteCallback: () => void remove() }}
      />
    </Input.Wrapper>
  );
});
