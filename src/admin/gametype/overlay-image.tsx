import { Button, FileButton, Group, Image, Input, Progress } from '@mantine/core';
import Trash from 'lucide-react/icons/trash-2';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { isSure } from '#admin/ui/is-sure.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { removeGameTypeOverlayImage, updateGameTypeOverlayImage } from '#model/content/game-type-operations.ts';
import { uploadContent } from '#model/content/uploads.ts';
import { Upload } from '#platform/client/uploads.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { useWork } from '#ui/kit/work.ts';
import { showNotice } from '#ui/notices.ts';
import { scaledPicture } from '#ui/scaled-picture.ts';
import type { GameTypeForm } from './settings-form.tsx';

interface OverlayImageProps {
  /** None before the first save, which then stores the picture too. */
  gameTypeId: string | undefined;
  form: GameTypeForm;
}

/** The picture on which a game without positions is played. That of a stored game type is stored at once. */
export const OverlayImage = observer(({ gameTypeId, form }: OverlayImageProps) => {
  const [upload] = useState(() => new Upload(uploadContent, { gameTypeId }));
  const { isBusy, run } = useWork();
  const { gameTypeOverlayImage: image } = form.values;

  const choose = async (file: File | null) => {
    if (!file) return;
    await run(async () => {
      const url = await upload.send(await scaledPicture(file, 2560, 2560));
      if (gameTypeId) await updateGameTypeOverlayImage(gameTypeId, { url });
      form.setFieldValue('gameTypeOverlayImage', { url });
      if (gameTypeId) showNotice({ kind: 'success', message: i18n.__('admin_image_saved'), options: {} });
    });
  };
  const remove = async () => {
    if (!(await isSure(i18n.__('admin_gametype_noGps_overlay_delete_warning')))) return;
    await run(async () => {
      if (gameTypeId) await removeGameTypeOverlayImage(gameTypeId);
      form.setFieldValue('gameTypeOverlayImage', undefined);
      if (gameTypeId) showNotice({ kind: 'success', message: i18n.__('admin_image_deleted'), options: {} });
    });
  };

  return (
    <Input.Wrapper label={i18n.__('admin_gametype_noGps_overlay')} labelElement="div">
      {image?.url && <Image src={image.url} alt="" mah={220} w="auto" radius="md" mb="xs" />}
      {upload.progress !== undefined && <Progress value={upload.progress * 100} mb="xs" />}
      <Group gap="xs">
        <FileButton accept=".jpg, .png, .gif" onChange={choose} inputProps={{ id: 'uploadFile' }}>
          {({ onClick }) => (
            <Button variant="default" size="xs" loading={isBusy} onClick={onClick}>
              {i18n.__('admin_image_select_help')}
            </Button>
          )}
        </FileButton>
        {image?.url && (
          <SignButton
            label={`${i18n.__('admin_delete_button')}: ${i18n.__('admin_gametype_noGps_overlay')}`}
            sign={Trash}
            color="red"
            onClick={remove}
          />
        )}
      </Group>
    </Input.Wrapper>
  );
});
