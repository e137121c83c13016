import { z } from 'zod';
import { id, orNothing, text } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';

/** Callers also say that the server mails by itself, which changes nothing. */
const unread = z.unknown().optional();

/** Mails what one team reached, or the whole group where none is named, to up to three addresses between commas. */
export const sendMailWithGameData = serverOperation(
  'sendMailWithGameData',
  [id, orNothing(id), orNothing(text()), text(), unread],
  answers<void>(),
);

/** Mails all who take part what their game brought. */
export const sendMailWithGameDataToAll = serverOperation('sendMailWithGameDataToAll', [id, unread], answers<void>());
