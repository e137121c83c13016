import { i18n } from '#core/i18n/i18n.ts';
import { holdPage } from '#platform/client/held-page.ts';
import { clientState } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { isRecord } from '#platform/shared/filters.ts';
import type { Question } from '#ui/uploads/sending.ts';
import { noVideo, recordingVideo } from '../client-state.ts';
import { ask } from '../ui/dialogs.tsx';
import { tell } from './notices.ts';
import { uploader } from './uploader.ts';

/** The code of a recorder that was closed without a video. */
const cancelled = 3;

/** Some phones don't give their videos away: their players may go on with photos. */
async function offerPhotos(): Promise<void> {
  const isWanted = await ask({
    title: i18n.__('player_settings_novideo'),
    text: i18n.__('player_settings_novideo_warning'),
    confirm: i18n.__('player_settings_novideo_confirm'),
    cancel: i18n.__('player_settings_novideo_cancel'),
  });
  if (isWanted) clientState.set(noVideo, true);
}

function tellFailure(failure: unknown): void {
  if (String(failure) === '20') tell('player_assignments_video_capture_permission_error', 'error', 0);
  else if (!isRecord(failure) || failure.code !== cancelled) tell('player_assignments_video_capture_error', 'error', 0);
}

export const VideoCapture = {
  /** Sends a video by the phone's own recorder, and gives whether it arrived. Without `seconds` it has no limit. */
  async recordVideo(question: Question, { seconds = 0, highQuality = false }): Promise<boolean> {
    const { camera } = phone;
    if (!camera) return false;
    let path: string;
    clientState.set(recordingVideo, true);
    try {
      path = await holdPage(camera.recordVideo({ seconds, highQuality }));
    } catch (failure) {
      tellFailure(failure);
      return false;
    } finally {
      clientState.set(recordingVideo, false);
    }
    // Phones forget to stay awake when their recorder opens.
    phone.keepAwake();
    let file: File;
    try {
      file = await camera.openFile(path);
    } catch (error) {
      console.warn(error);
      void offerPhotos();
      return false;
    }
    return uploader.startVideoProcessing(file, path, question);
  },
};
