import { z } from 'zod';
import { flag, id, orNothing } from '#platform/shared/arguments.ts';
import { uploadDirective } from '#platform/shared/upload-directives.ts';

// How authors send files straight to the storage.

const pictures = ['image/png', 'image/jpeg', 'image/gif'] as const;
const mebibytes = (count: number) => count * 1024 * 1024;

/** Whose icon it is: a game type or Location by its id, or one of the shared folders; nothing for a new game type. */
export const uploadIcon = uploadDirective('uploadIcon', {
  types: pictures,
  maxBytes: mebibytes(1),
  meta: z.object({ folder: orNothing(z.union([z.literal('000_groupIcons'), id])) }),
});

/** The level that is edited; nothing for a new game type. */
const level = z.object({ gameTypeId: orNothing(id), gameId: orNothing(id), groupId: orNothing(id) });

export const uploadContent = uploadDirective('uploadContent', {
  types: pictures,
  maxBytes: mebibytes(25),
  meta: level,
});

export const uploadSound = uploadDirective('uploadSound', { types: ['audio/mpeg'], maxBytes: 25_000_000, meta: level });

/** Browsers know no type for routes. */
export const uploadGPX = uploadDirective('uploadGPX', {
  maxBytes: mebibytes(25),
  meta: z.object({ gameId: orNothing(id), group: orNothing(flag) }),
});

export const uploadARImage = uploadDirective('uploadARImage', {
  types: ['image/png', 'image/jpeg', 'text/mind'],
  maxBytes: mebibytes(5),
  meta: z.object({ type: z.enum(['overlayImage', 'trackerImage', 'trackerThumb', 'mindFile']) }),
});

/** An exported game: it is longer than a call may be. */
export const uploadGame = uploadDirective('uploadGame', {
  types: ['application/json'],
  maxBytes: mebibytes(100),
  meta: orNothing(z.object({})),
});

export const uploadVRImage = uploadDirective('uploadVRImage', {
  types: ['image/png', 'image/jpeg'],
  maxBytes: mebibytes(15),
  meta: orNothing(z.object({})),
});
