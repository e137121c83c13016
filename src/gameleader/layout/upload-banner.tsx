import { ActionIcon, Alert, Progress } from '@mantine/core';
import CircleX from 'lucide-react/icons/circle-x';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { processingLoadColor } from '#ui/current-theme.ts';
import { Loading } from '#ui/loading.tsx';
import type { ProcessingUpload } from '#ui/uploads/uploader.ts';
import type { Console } from '../console.ts';

function captionOf({ processing, type }: ProcessingUpload): string {
  if (processing) return `1/2 | ${i18n.__('player_assignments_video_processing_caption')}`;
  if (type === 'photo') return i18n.__('player_assignments_photo_uploading_caption');
  return `2/2 | ${i18n.__('player_assignments_video_uploading_caption')}`;
}

/** The progress of the game leader's own photo or video, and its outcome. */
export const UploadBanner = observer(({ console }: { console: Console }) => {
  const { uploading, notice, theme } = console;
  return (
    <>
      {uploading && (
        <div className={`console-upload ${theme.itemBackground}`}>
          <Loading size="small" color={processingLoadColor()} />
          <span>{captionOf(uploading)}</span>
          <ActionIcon
            className="cancelUpload"
            size="xl"
            aria-label={i18n.__('player_logout_confirm_cancel')}
            onClick={() => console.cancelUpload()}
          >
            <CircleX size={24} aria-hidden />
          </ActionIcon>
          <Progress
            value={Math.round(uploading.progress * 100)}
            size="sm"
            radius={0}
            aria-label={captionOf(uploading)}
          />
        </div>
      )}
      {notice?.display && (
        <Alert color="gray" variant="filled" radius={0} role="status">
          {notice.message}
        </Alert>
      )}
    </>
  );
});
