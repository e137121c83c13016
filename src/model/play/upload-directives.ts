import { z } from 'zod';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { uploadDirective } from '#platform/shared/uploads.ts';

// How players and game leaders send files straight to the storage.

const mebibytes = (count: number) => count * 1024 * 1024;

/** Game leaders send for whole groups too, without a team. */
const meta = z.object({ groupId: id, teamId: orNothing(id) });

export const uploadPhoto = uploadDirective('uploadPhoto', {
  types: ['image/png', 'image/jpeg', 'image/gif'],
  maxBytes: mebibytes(15),
  meta,
});

export const uploadVideo = uploadDirective('uploadVideo', { maxBytes: mebibytes(650), meta });
