import { anyNumber, id, orNothing, text } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';
import type { ARItem } from './trackers.ts';

const address = orNothing(text(0, 2000));

/** Takes the tracker's name and kind, the addresses of its thumbnail and picture, and the picture's size. */
export const createARItem = serverOperation(
  'createARItem',
  [orNothing(text()), text(1, 100), address, address, orNothing(anyNumber), orNothing(anyNumber)],
  answers<string>(),
);

// All games are looked through, which takes a while.
export const removeARItem = serverOperation('removeARItem', [id], answers<number>(), { stages: true });

/** Registers the compiled image target with its quality, and the picture's size where the caller knows it better. */
export const updateARItemMindFile = serverOperation(
  'updateARItemMindFile',
  [id, text(1, 2000), anyNumber, orNothing(anyNumber), orNothing(anyNumber)],
  answers<number>(),
);

export const getMindFileUrlForId = serverOperation(
  'getMindFileUrlForId',
  [id],
  answers<Pick<ARItem, 'mindFileUrl' | 'trackerImageWidth' | 'trackerImageHeight'>>(),
);
