import { z } from 'zod';
import { type MailOutcome, newPassword } from '#platform/shared/accounts.ts';
import { id, orNothing, text } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';
import type { AccountStatus } from './account-status.ts';

const field = orNothing(text(0, 200)).transform(typed => typed?.trim() ?? '');

/** Makes the account of a new customer, who signs in with the e-mail address and the password. */
export const registerUser = serverOperation(
  'registerUser',
  [
    z.object({
      email: field,
      password: text(0, 200),
      firstName: field,
      lastName: field,
      username: field,
      companyName: field,
      /** The one in which the form was read: the next page and the first mail keep to it. */
      language: text(2, 5).optional().catch(undefined),
    }),
  ],
  answers<void>(),
);

/** Makes an account: the staff make customers, and these their game leaders. */
export const createUserAccount = serverOperation(
  'createUserAccount',
  [z.object({ username: field, email: field, password: newPassword })],
  answers<string>(),
);

export const removeUserAccount = serverOperation('removeUserAccount', [id], answers<void>(), {
  // Each group of the account may be played at this moment, and is changed in a stage of its own.
  stages: true,
});

/** Gives the role to an account that lacks it, and takes it from one that has it. */
export const toggleUserRole = serverOperation(
  'toggleUserRole',
  [id, z.enum(['gameleader', 'admin'])],
  answers<void>(),
  {
    // What a customer has may go to another admin, as in a removal.
    stages: true,
  },
);

export const toggleUserCredits = serverOperation('toggleUserCredits', [id], answers<void>());

/** Says to which admin a game leader belongs. */
export const setHostCreatedBy = serverOperation('setHostCreatedBy', [id, id], answers<void>(), { stages: true });

export const setAdminLanguage = serverOperation('setAdminLanguage', [id, text(2, 5)], answers<void>());

/** Is called after each new password. The change itself notes its time, so this changes nothing. */
export const passwordUpdated = serverOperation('passwordUpdated', [], answers<void>());

/** What the caller has to do before the back office opens. */
export const checkAccountStatus = serverOperation('checkAccountStatus', [], answers<AccountStatus>());

/** Mails the caller a link that proves the e-mail address: the account's first, or one to take its place. */
export const verifyUserEmail = serverOperation('verifyUserEmail', [orNothing(text(0, 300))], answers<MailOutcome>());
