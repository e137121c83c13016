import { z } from 'zod';
import { flag, id, orNothing, text } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';

/** Copies a game type; the staff also into a customer's partition, and with its Locations. */
export const duplicateGameType = serverOperation(
  'duplicateGameType',
  [id, text(), orNothing(text()), orNothing(flag), orNothing(flag)],
  answers<boolean>(),
  { stages: true },
);

/** Copies triggers with their actions beside themselves: all of a game type, unless some are named. */
export const duplicateEventsListForGameType = serverOperation(
  'duplicateEventsListForGameType',
  [id, orNothing(z.array(id))],
  answers<void>(),
  { stages: true },
);

/**
 * Stores a game type as an export file holds it, under its own ids. The argument is the file's text, or the address to
 * which a long file was uploaded. Gives the addresses of files that it couldn't bring. */
export const importGameType = serverOperation('importGameType', [z.string()], answers<string[]>(), {
  stages: true,
  letsNextStart: true,
});
