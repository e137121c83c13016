import { uploadGPX, uploadIcon } from '#model/content/author-uploads.ts';
import { sendFile } from '#platform/client/upload.ts';

/** Sends pictures and routes of the editors to the storage. Each gives the file's public address. */
export const FileUploads = {
  /** The folder: a game type's id, "rollout" for Locations, "000_groupIcons" for groups, none for a new game type. */
  uploadIcon: (file: File, context: { folder?: string }): Promise<string> => sendFile(uploadIcon, context, file),
  uploadGPX: (file: File, context: { gameId?: string; group?: boolean }): Promise<string> =>
    sendFile(uploadGPX, context, file),
};
