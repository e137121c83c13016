import { z } from 'zod';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { uploadDirective } from '#platform/shared/upload-directives.ts';
import { uploadKinds } from './upload-kinds.ts';

// How players and game leaders send files straight to the storage.

/** Game leaders send for whole groups too, without a team. */
const meta = z.object({ groupId: id, teamId: orNothing(id) });

const { photo, video } = uploadKinds;
export const uploadPhoto = uploadDirective(photo.name, { types: photo.types, maxBytes: photo.maxBytes, meta });
export const uploadVideo = uploadDirective(video.name, { maxBytes: video.maxBytes, meta });
