import { randomCode } from '#core/texts.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';

/** A code with which people sign in: a group's, its host's or a team's. Only the server reads them. */
export interface AccessCode extends Document {
  accessCode: string;
  groupId: string;
  groupName: string;
  isHost?: boolean;
  teamId?: string;
}

export const AccessCodes = collection<AccessCode>('AccessCodes', { indexes: ['groupId'], unique: ['accessCode'] });

/** In a list of codes, spreadsheet programs take "234E22" for a number and "2MAR24" for a day, and show something else. */
const mayLookLikeNumber = /^\d+[A-Z]+\d+$/;

/** Draws a code that opens nothing yet. */
export async function freshAccessCode(): Promise<string> {
  const accessCode = randomCode(6);
  const isFree = !mayLookLikeNumber.test(accessCode) && !(await AccessCodes.findOne({ accessCode }));
  return isFree ? accessCode : freshAccessCode();
}
