import { z } from 'zod';
import { oneFile } from '#allowances.ts';
import { flag, id, orNothing } from '#platform/shared/arguments.ts';
import { uploadDirective } from '#platform/shared/upload-directives.ts';

// How authors send files straight to the storage.

const pictures = ['image/png', 'image/jpeg', 'image/gif'] as const;

/** Whose icon it is: a game type or Location by its id, or one of the shared folders; nothing for a new game type. */
export const uploadIcon = uploadDirective('uploadIcon', {
  types: pictures,
  maxBytes: oneFile.icon,
  meta: z.object({ folder: orNothing(z.union([z.literal('000_groupIcons'), id])) }),
});

/** The level that is edited; nothing for a new game type. */
const level = z.object({ gameTypeId: orNothing(id), gameId: orNothing(id), groupId: orNothing(id) });

export const uploadContent = uploadDirective('uploadContent', {
  types: pictures,
  maxBytes: oneFile.picture,
  meta: level,
});

export const uploadSound = uploadDirective('uploadSound', {
  types: ['audio/mpeg'],
  maxBytes: oneFile.sound,
  meta: level,
});

/** Browsers know no type for files of routes. */
export const uploadGPX = uploadDirective('uploadGPX', {
  maxBytes: oneFile.route,
  meta: z.object({ gameId: orNothing(id), group: orNothing(flag) }),
});

export const uploadARImage = uploadDirective('uploadARImage', {
  types: ['image/png', 'image/jpeg', 'text/mind'],
  maxBytes: oneFile.arPicture,
  meta: z.object({ type: z.enum(['overlayImage', 'trackerImage', 'trackerThumb', 'mindFile']) }),
});

/** An exported game: it is longer than a call may be. */
export const uploadGame = uploadDirective('uploadGame', {
  types: ['application/json'],
  maxBytes: oneFile.game,
  meta: orNothing(z.object({})),
});

export const uploadVRImage = uploadDirective('uploadVRImage', {
  types: ['image/png', 'image/jpeg'],
  maxBytes: oneFile.vrPicture,
  meta: orNothing(z.object({})),
});
