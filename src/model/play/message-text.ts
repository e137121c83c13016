import { trimMarked } from '#core/inline-marks.ts';
import { typedMessage } from '#core/typed-message.ts';
import type { Message } from './messages.ts';

/** The text of a message, or its beginning, for where marks are read. What teams write was always typed. */
export const markupOf = (
  { message, typed, from }: Pick<Message, 'message' | 'typed' | 'from'>,
  most?: number,
): string => {
  if (typed || from !== 'host') return typedMessage(message, most);
  return most === undefined ? message : trimMarked(message, most);
};
