import { id, wholeNumber } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';

/** The credits that the caller's planned groups will need, when there are not enough of them. */
export const checkCreditExceeded = serverOperation('checkCreditExceeded', [], answers<number | false>());

/** Gives credits to an account. */
export const addRootCredits = serverOperation('addRootCredits', [wholeNumber(1, 1_000_000), id], answers<void>());

/** Gives back what one team of a group has cost. */
export const removeTeamUsage = serverOperation('removeTeamUsage', [id, id], answers<void>());
