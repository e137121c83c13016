import { i18n } from '#core/i18n/i18n.ts';
import { Teams } from '#model/play/teams.ts';
import { showNotice } from '../notices.ts';
import { Uploader } from './uploader.ts';

export interface UploadNotice {
  display: boolean;
  message: string;
}

/** A screen from which photos and videos are sent. */
export interface UploadHost {
  showUploadNotification(notice: UploadNotice): void;
}

type TriggerKey = string | null;

const questionAt = (eventId?: TriggerKey) => (eventId ? { eventId } : undefined);

function tellOfTeam(teamId: string, isReached: boolean): void {
  const recipient = Teams.live.findOne(teamId)?.teamName ?? '';
  const key = isReached ? 'gameleader_messages_photo_sent_confirmation' : 'gameleader_messages_sent_error';
  showNotice({ kind: isReached ? 'success' : 'error', message: i18n.markup(key, { recipient }), options: {} });
}

/** The uploader of one screen, by the names that such screens hand on to their controls. */
export function uploader(host: UploadHost) {
  const uploads = new Uploader(key => host.showUploadNotification({ display: true, message: i18n.__(key) }), {
    triesAgain: false,
    tellOfTeam,
  });
  const running = {
    /** The progress, from 0 to 1. */
    get progress() {
      return uploads.processingUpload?.progress ?? 0;
    },
    abort: () => uploads.cancelUpload(),
  };
  const errorCallback = (notice: UploadNotice) => host.showUploadNotification(notice);

  /** `teamId`: the team that gets it, or "game" for all; by default the one whose conversation is open. */
  async function startPhotoUpload(file?: File | null, triggerKey?: TriggerKey, teamId?: string | null): Promise<void> {
    if (!file?.size) {
      return errorCallback({ display: true, message: i18n.__('player_assignments_photo_capture_error') });
    }
    await uploads.startPhotoUpload(file, questionAt(triggerKey), teamId ?? undefined);
  }

  const startVideoUpload = (file: File, triggerKey?: TriggerKey) =>
    uploads.startVideoUpload(file, questionAt(triggerKey));
  const startVideoProcessing = (file: File, path: string, triggerKey?: TriggerKey) =>
    uploads.startVideoProcessing(file, path, questionAt(triggerKey));

  return {
    /** The upload that is under way; nothing while idle. Observed. */
    get processingUpload() {
      return uploads.processingUpload;
    },
    photoUploader: running,
    videoUploader: running,
    videoFileReader: running,
    startPhotoUploadCallback: () => startPhotoUpload,
    startVideoProcessingCallback: () => startVideoProcessing,
    startVideoUploadCallback: () => startVideoUpload,
    errorCallback: () => errorCallback,
  };
}
