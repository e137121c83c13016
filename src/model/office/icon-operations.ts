import { z } from 'zod';
import { id, orNothing, text } from '#platform/shared/arguments.ts';
import { answers, operation, serverOperation } from '#platform/shared/operation.ts';
import { serverWork } from '#platform/shared/server-work.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { GameTypes } from '../content/game-types.ts';
import { Games } from '../places/locations.ts';
import { type Icon, Icons, pin } from './icons.ts';

const record = z.object({
  _id: id.optional(),
  url: text(1, 2000),
  size: z.tuple([z.number(), z.number()]).optional(),
  /** The game types that use the icon, or the Location whose own picture it is. Empty for a new game type. */
  gameTypeIds: orNothing(z.array(orNothing(id))),
});

/** Adds the record of a picture that is stored already. */
export const insertIcon = operation('insertIcon', [record], async (call, { gameTypeIds, ...icon }) => {
  const { group: customer } = await requireRole(call, ['root', 'admin'], 403, 'insertIcon - Unauthorized');
  const owners = gameTypeIds?.flatMap(gameTypeId => gameTypeId ?? []);
  for (const owner of new Set(owners)) {
    const isSeen = (await GameTypes.findOne(owner)) ?? (await Games.findOne(owner));
    refuseUnless(!!isSeen, 403, 'insertIcon - Unauthorized');
  }
  // All places of a customer share the pin.
  const present = icon.url === pin.url && customer ? await Icons.findOne({ url: pin.url, customer }) : undefined;
  if (present) {
    await Icons.update(present._id, draft => {
      draft.gameTypeIds = [...new Set([...(draft.gameTypeIds ?? []), ...(owners ?? [])])];
    });
    return present._id;
  }
  return Icons.insert({ ...icon, ...(owners && { gameTypeIds: owners }), ...(customer && { customer }) });
});

type IconId = string | null | undefined;

/** Refuses an icon that only other customers have, unless it is the one that was stored. */
export const refuseForeignIcon = serverWork<[chosen: IconId, stored?: IconId]>('refuseForeignIcon');

/** The icon that a game type has under this file's name, as long as the file is stored. */
export const checkIconAlreadyPresent = serverOperation(
  'checkIconAlreadyPresent',
  [orNothing(text(0, 100)), text(0, 1000)],
  answers<Icon | false>(),
);
