import { z } from 'zod';
import { id, orNothing } from '#platform/shared/arguments.ts';
import type { Draft } from '#platform/shared/documents.ts';
import { type Arguments, type Call, type Operation, operation } from '#platform/shared/operation.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { ARItems } from '../registry.ts';
import { type ActionHome, changeAction, findAction } from './action-home.ts';
import {
  addToGallery,
  isArOverlay,
  isVrPicture,
  type MediumPlace,
  makeMultilingual,
  removeAllMedia,
  removeMedium,
  removePicture,
  removeScene,
  setMedium,
  setScene,
} from './action-media.ts';
import { noAction, requireOwnTrigger } from './action-operations.ts';
import type { Action } from './actions.ts';
import { fileInfo } from './media-schemas.ts';
import { shownTrackers } from './shown-trackers.ts';

/**
 * The media of an action are changed apart from its other settings, one at a time, where the action lives: in its game
 * type, or as the copy of a Location or group. Each change has an operation for each of the three.
 */

/** The action, when the caller may change it there. */
export async function requireAction(
  call: Call,
  operationName: string,
  home: ActionHome,
  actionId: string,
): Promise<Action> {
  const isCopy = home.level !== 'gameType';
  if (isCopy) await requireRole(call, ['root', 'admin'], 403, `${operationName} - Unauthorized`);
  const action = await findAction(home, actionId);
  refuseUnless(!!action, 404, noAction(actionId));
  if (!isCopy) await requireOwnTrigger(call, action);
  return action;
}

type Schemas = readonly z.ZodType[];
type Outputs<S extends Schemas> = { -readonly [I in keyof S]: z.output<S[I]> };
type Id = typeof id;
type Doors<S extends Schemas> = [
  gameType: Operation<Arguments<readonly [Id, ...S]>, number | undefined>,
  location: Operation<Arguments<readonly [Id, Id, ...S]>, number>,
  group: Operation<Arguments<readonly [Id, Id, ...S]>, number>,
];

interface Change<S extends Schemas> {
  /** Checks the arguments before anything changes. */
  check?: (action: Action, ...args: Outputs<S>) => unknown;
  /** `counts`: a removal raises the version of a game type's action, but not that of a copy. */
  change: (action: Draft<Action>, args: Outputs<S>, counts: boolean) => void;
  /** The game type's operation answers nothing. */
  isSilent?: true;
}

/** The operations of one change: for the game type, the Location and the group. Each answers how many records changed. */
function doors<const S extends Schemas>(
  [ofGameType, ofLocation, ofGroup]: [string, string, string],
  schemas: S,
  { check, change, isSilent }: Change<S>,
): Doors<S> {
  const run = async (call: Call, name: string, home: ActionHome, actionId: string, args: Outputs<S>) => {
    const stored = await requireAction(call, name, home, actionId);
    await check?.(stored, ...args);
    const count = await changeAction(home, actionId, action => {
      change(action, args, home.level === 'gameType');
      return 1;
    });
    refuseUnless(!!count, 404, noAction(actionId));
    return isSilent && home.level === 'gameType' ? undefined : count;
  };
  const copy = (name: string, level: 'location' | 'group') =>
    operation(name, [id, id, ...schemas], (call, _id, actionId, ...args) =>
      run(call, name, { level, _id: _id as string }, actionId as string, args as Outputs<S>),
    );
  const own = operation(ofGameType, [id, ...schemas], (call, actionId, ...args) =>
    run(call, ofGameType, { level: 'gameType' }, actionId as string, args as Outputs<S>),
  );
  return [own, copy(ofLocation, 'location'), copy(ofGroup, 'group')] as unknown as Doors<S>;
}

const otherwiseNone = <S extends z.ZodType>(schema: S) => orNothing(schema).catch(undefined);
/** The language whose entry is meant; none for the medium of all languages. */
const forLang = otherwiseNone(z.string());
/** The page of a paged message that is meant; none for the action itself. */
const page = otherwiseNone(z.number());
/** The number of the page that is meant, as others may have moved it. Without it the place alone counts. */
const pageNumber = orNothing(z.number());
/** The arguments that say where in an action a medium stands. */
export const place = [forLang, page, pageNumber] as const;
export const placeOf = (forLang?: string | null, page?: number | null, pageNumber?: number | null): MediumPlace => ({
  forLang,
  page,
  pageNumber,
});
const position = otherwiseNone(z.number());
/** The address of the picture that is meant: others may have moved it since. */
const address = orNothing(z.string());

const picture = fileInfo.refine(({ url }) => url !== undefined);
const video = z.object({
  videoType: z.literal('embed'),
  videoProvider: z.enum(['youtube', 'vimeo']),
  videoId: z.string().min(1),
});
export const given = otherwiseNone(z.string()).transform(text => text ?? undefined);
const ar = orNothing(
  z.object({
    augmentationType: otherwiseNone(z.enum(['image', 'geo'])).transform(type => type ?? undefined),
    augmentationUrl: given,
    arItemId: given,
    arItemName: given,
  }),
);
const vr = orNothing(
  z.object({
    vrType: otherwiseNone(z.literal('equirectangular')).transform(type => type ?? undefined),
    vrUrl: given,
  }),
);
/** What a button says, by language. */
const captions = orNothing(z.record(z.string(), z.string())).transform(texts => texts ?? undefined);

export const [updateGameTypeEventActionImage, updateGameActionImage, updateGroupGameActionImage] = doors(
  ['updateGameTypeEventActionImage', 'updateGameActionImage', 'updateGroupGameActionImage'],
  [picture, ...place],
  {
    change: (action, [image, ...place]) => setMedium(action, 'image', image, placeOf(...place)),
  },
);

export const [addGameTypeEventActionImage, addGameActionImage, addGroupGameActionImage] = doors(
  ['addGameTypeEventActionImage', 'addGameActionImage', 'addGroupGameActionImage'],
  [picture, ...place],
  {
    change: (action, [image, ...place]) => addToGallery(action, image, placeOf(...place)),
  },
);

export const [updateGameTypeEventActionVideo, updateGameActionVideo, updateGroupGameActionVideo] = doors(
  ['updateGameTypeEventActionVideo', 'updateGameActionVideo', 'updateGroupGameActionVideo'],
  [video, ...place],
  {
    change: (action, [embedded, ...place]) => setMedium(action, 'video', embedded, placeOf(...place)),
  },
);

export const [updateGameTypeEventActionAR, updateGameActionAR, updateGroupGameActionAR] = doors(
  ['updateGameTypeEventActionAR', 'updateGameActionAR', 'updateGroupGameActionAR'],
  [ar, forLang, captions, page, pageNumber],
  {
    async check(action, overlay) {
      const tracker = overlay?.augmentationType === 'image' && overlay.arItemId;
      // A customer doesn't see that of a game which the operator shares: the stored one may stay.
      const isStored = () => shownTrackers(action).some(({ arItemId }) => arItemId === tracker);
      const isWhole = isArOverlay(overlay) && (!tracker || isStored() || !!(await ARItems.findOne(tracker)));
      refuseUnless(isWhole, 302, 'Invalid AR object');
    },
    change(action, [overlay, forLang, button, page, pageNumber]) {
      if (isArOverlay(overlay)) setScene(action, 'ar', overlay, button, { forLang, page, pageNumber });
    },
  },
);

export const [updateGameTypeEventActionVR, updateGameActionVR, updateGroupGameActionVR] = doors(
  ['updateGameTypeEventActionVR', 'updateGameActionVR', 'updateGroupGameActionVR'],
  [vr, forLang, captions, page, pageNumber],
  {
    check: (_, view) => refuseUnless(isVrPicture(view), 302, 'Invalid VR object'),
    change(action, [view, forLang, button, page, pageNumber]) {
      if (isVrPicture(view)) setScene(action, 'vr', view, button, { forLang, page, pageNumber });
    },
  },
);

export const [removeGameTypeEventActionImage, removeGameActionImage, removeGroupGameActionImage] = doors(
  ['removeGameTypeEventActionImage', 'removeGameActionImage', 'removeGroupGameActionImage'],
  [forLang, page, position, pageNumber, address],
  {
    change: (action, [forLang, page, index, pageNumber, url], counts) =>
      removePicture(action, { forLang, page, pageNumber }, { index, url }, counts),
  },
);

export const [removeGameTypeEventActionSound, removeGameActionSound, removeGroupGameActionSound] = doors(
  ['removeGameTypeEventActionSound', 'removeGameActionSound', 'removeGroupGameActionSound'],
  place,
  {
    change: (action, place, counts) => removeMedium(action, 'sound', placeOf(...place), counts),
  },
);

export const [removeGameTypeEventActionVideo, removeGameActionVideo, removeGroupGameActionVideo] = doors(
  ['removeGameTypeEventActionVideo', 'removeGameActionVideo', 'removeGroupGameActionVideo'],
  place,
  {
    change: (action, place, counts) => removeMedium(action, 'video', placeOf(...place), counts),
  },
);

export const [removeGameTypeEventActionAR, removeGameActionAR, removeGroupGameActionAR] = doors(
  ['removeGameTypeEventActionAR', 'removeGameActionAR', 'removeGroupGameActionAR'],
  place,
  { change: (action, place) => removeScene(action, 'ar', placeOf(...place)) },
);

export const [removeGameTypeEventActionVR, removeGameActionVR, removeGroupGameActionVR] = doors(
  ['removeGameTypeEventActionVR', 'removeGameActionVR', 'removeGroupGameActionVR'],
  place,
  { change: (action, place) => removeScene(action, 'vr', placeOf(...place)) },
);

export const [
  makeGameTypeEventActionMediaMultilingual,
  makeGameActionMediaMultilingual,
  makeGroupGameActionMediaMultilingual,
] = doors(
  [
    'makeGameTypeEventActionMediaMultilingual',
    'makeGameActionMediaMultilingual',
    'makeGroupGameActionMediaMultilingual',
  ],
  [orNothing(z.array(z.string())), page, pageNumber],
  {
    change: (action, [languages, page, pageNumber]) => makeMultilingual(action, languages ?? [], { page, pageNumber }),
  },
);

export const [removeMediaFromGameTypeEventAction, removeMediaFromGameAction, removeMediaGroupGroupGameAction] = doors(
  ['removeMediaFromGameTypeEventAction', 'removeMediaFromGameAction', 'removeMediaGroupGroupGameAction'],
  [page, pageNumber],
  { change: (action, [page, pageNumber]) => removeAllMedia(action, { page, pageNumber }), isSilent: true },
);
