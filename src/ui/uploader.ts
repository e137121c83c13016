import { observable } from 'mobx';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { FileInfo } from '#model/content/media.ts';
import { fileInfoAt } from '#model/play/file-info.ts';
import { createMessage } from '#model/play/message-operations.ts';
import { Teams } from '#model/play/teams.ts';
import { handleEventTriggered, type TriggerCallResult } from '#model/play/trigger-entry.ts';
import { uploadPhoto, uploadVideo } from '#model/play/upload-directives.ts';
import { uploadKinds } from '#model/play/upload-kinds.ts';
import { insertUpload } from '#model/play/upload-operations.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { Upload } from '#platform/client/upload.ts';
import { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import { hasRoleFor } from '#platform/shared/users.ts';
import { activeTeam } from './client-state.ts';
import { currentPage, goTo } from './navigation.ts';
import { showNotice } from './notices.ts';

export interface UploadState {
  /** A recorded video is being read. */
  processing: boolean;
  uploading: boolean;
  type: 'photo' | 'video';
}

export interface UploadNotice {
  display: boolean;
  message: string;
}

/** A screen from which photos and videos are sent. */
export interface UploadHost {
  /** What is under way; nothing while idle. */
  processingUpload?: UploadState;
  /** How much of a recorded video has been read, in percent. */
  processingVideoProgress: number;
  showUploadNotification(notice: UploadNotice): void;
}

/** The observable state of such a screen. */
export const uploadHost = (showUploadNotification: UploadHost['showUploadNotification']): UploadHost =>
  observable.object<UploadHost>(
    { processingUpload: undefined, processingVideoProgress: 0, showUploadNotification },
    undefined,
    { deep: false },
  );

const captureErrors = {
  photo: 'player_assignments_photo_capture_error',
  video: 'player_assignments_video_capture_error',
} as const satisfies Record<string, TextKey>;

const isCancelled = (error: unknown) => error instanceof Failure && error.code === 'Aborted';

/** A player's answer leads back to the map, unless it opened something or the player has moved on meanwhile. */
function leaveAnswered(triggerKey: string, answer: TriggerCallResult | null): void {
  const { name, params } = currentPage();
  if (!answer || answer.result.openDirect || name !== 'play.inbox.item' || params._eventId !== triggerKey) return;
  goTo('play.home', { _id: params._id ?? '' });
}

/**
 * Sends photos and videos of one screen: as answers to assignments, or into the chat between a team and its host. Team
 * and group are those at the time when this is made.
 */
export function uploader(host: UploadHost) {
  const meta = { groupId: currentPage().params._id ?? '', teamId: clientState.get(activeTeam) };
  const uploads = { photo: new Upload(uploadPhoto, meta), video: new Upload(uploadVideo, meta) };
  const videoFileReader = new FileReader();

  const errorCallback = (notice: UploadNotice) => {
    host.processingUpload = undefined;
    host.showUploadNotification(notice);
  };
  const stopWith = (key: TextKey) => errorCallback({ display: true, message: i18n.__(key) });

  /** Gives the stored file; nothing when it was not sent, which the screen has shown then. */
  async function send(type: UploadState['type'], file: File): Promise<FileInfo | undefined> {
    host.processingUpload = { processing: false, uploading: true, type };
    try {
      return fileInfoAt(await uploads[type].send(file), uploadKinds[type].subDirectory);
    } catch (error) {
      stopWith(isCancelled(error) ? 'player_assignments_upload_aborted_error' : captureErrors[type]);
      return undefined;
    }
  }

  async function answer(
    groupId: string,
    teamId: string,
    triggerKey: string,
    data: { photoId: string } | { videoId: string },
  ) {
    leaveAnswered(triggerKey, await handleEventTriggered(groupId, teamId, triggerKey, data));
  }

  interface Delivery {
    groupId: string;
    teamId: string;
    triggerKey?: string;
    isHost: boolean;
    isConfirmed?: boolean;
  }

  async function deliverPhoto(file: FileInfo, { groupId, teamId, triggerKey, isHost, isConfirmed }: Delivery) {
    try {
      const { _id: photoId, image } = await insertUpload(file, groupId, teamId);
      if (triggerKey && !isHost) {
        await answer(groupId, teamId, triggerKey, { photoId });
        host.processingUpload = undefined;
        return;
      }
      host.processingUpload = undefined;
      const team = { teamId, groupId };
      const picture = { message: '🖼', image };
      if (isHost) await createMessage(picture, 'host', team, 'HostToTeam');
      else await createMessage(picture, team, 'host', 'TeamToHost');
    } catch {
      return stopWith(captureErrors.photo);
    }
    host.showUploadNotification({ display: true, message: i18n.__('player_menu_photo_upload_success') });
    if (!isConfirmed) return;
    const recipient = Teams.live.findOne(teamId)?.teamName ?? '';
    const message = i18n.markup('gameleader_messages_photo_sent_confirmation', { recipient });
    showNotice({ kind: 'success', message, options: {} });
  }

  async function startPhotoUpload(
    file?: File | null,
    triggerKey?: string | null,
    chosen?: string | null,
  ): Promise<void> {
    if (!file?.size) return stopWith(captureErrors.photo);
    // Whoever sends may open another conversation meanwhile.
    const { _id: groupId = '', _team } = currentPage().params;
    const isHost = hasRoleFor(pageClient().user, 'gameleader', groupId);
    const addressed = chosen || (isHost ? _team : clientState.get(activeTeam));
    const sent = await send('photo', file);
    if (!sent) return;
    if (addressed !== 'game') {
      return deliverPhoto(sent, { groupId, teamId: addressed ?? '', triggerKey: triggerKey ?? undefined, isHost });
    }
    const teams = Teams.live.find({ groupId });
    await Promise.all(
      teams.map(({ _id: teamId }) => deliverPhoto(sent, { groupId, teamId, isHost, isConfirmed: chosen === 'game' })),
    );
  }

  async function startVideoUpload(file: File, triggerKey?: string | null): Promise<void> {
    const { _id: groupId = '' } = currentPage().params;
    const teamId = clientState.get(activeTeam) ?? '';
    const sent = await send('video', file);
    if (!sent) return;
    try {
      const { _id: videoId } = await insertUpload(sent, groupId, teamId);
      host.processingUpload = undefined;
      if (triggerKey) await answer(groupId, teamId, triggerKey, { videoId });
    } catch {
      stopWith(captureErrors.video);
    }
  }

  /** A recorded video lies on the phone: it is read into memory, and named, before it is sent. */
  function startVideoProcessing(file: File, path: string, triggerKey?: string | null): void {
    host.processingUpload = { processing: true, uploading: false, type: 'video' };
    videoFileReader.onprogress = ({ loaded, total }) => {
      host.processingVideoProgress = Math.round((loaded / total) * 100);
    };
    videoFileReader.onabort = () => stopWith('player_assignments_upload_aborted_error');
    videoFileReader.onerror = () => stopWith(captureErrors.video);
    videoFileReader.onload = () => {
      const team = Teams.live.findOne(clientState.get(activeTeam));
      const name = `${team ? `${team.teamName}-` : 'trovel-video-'}${randomId(9)}${/\.[^./]*$/.exec(path)?.[0] ?? ''}`;
      const read = new File([videoFileReader.result as ArrayBuffer], name, { type: file.type });
      if (read.size) void startVideoUpload(read, triggerKey);
      else stopWith(captureErrors.video);
    };
    // The screen first shows what is going on: reading takes all of a phone's strength.
    setTimeout(() => videoFileReader.readAsArrayBuffer(file), 100);
  }

  return {
    photoUploader: uploads.photo,
    videoUploader: uploads.video,
    videoFileReader,
    startPhotoUploadCallback: () => startPhotoUpload,
    startVideoProcessingCallback: () => startVideoProcessing,
    startVideoUploadCallback: () => startVideoUpload,
    errorCallback: () => errorCallback,
  };
}
