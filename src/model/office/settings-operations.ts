import { z } from 'zod';
import { id, orNothing, text } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';
import type { CustomerSettings } from './settings.ts';

/** A customer's settings as far as the caller may see them. */
export const getSettingsForUserGroup = serverOperation(
  'getSettingsForUserGroup',
  [orNothing(text(0, 100))],
  answers<CustomerSettings | null>(),
);

const word = orNothing(text(0, 300));

/** A setting of a white-label edition: of a customer's, by its partition, its key or the page's address, or the deployment's. */
export const getPublicSettingsKey = serverOperation(
  'getPublicSettingsKey',
  [
    z.object({
      key: text(1, 100),
      group: word,
      customApp: word,
      searchDomain: orNothing(z.object({ host: word, origin: word })),
    }),
  ],
  answers<unknown>(),
);

export const getCompanyInfo = serverOperation('getCompanyInfo', [], answers<{ companyName?: string }>());

// Each of these names the account whose customer is meant, and gives the number of changed settings.

export const getAdminSecondaryEmails = serverOperation('getAdminSecondaryEmails', [id], answers<string[]>());

export const addAdminSecondaryEmail = serverOperation('addAdminSecondaryEmail', [id, text(0, 300)], answers<number>());

export const removeAdminSecondaryEmail = serverOperation(
  'removeAdminSecondaryEmail',
  [id, text(0, 300)],
  answers<number>(),
);

/** Forms send the number as they read it. */
export const setCreditsWarningThreshold = serverOperation(
  'setCreditsWarningThreshold',
  [id, orNothing(z.union([z.number(), z.string()]))],
  answers<number>(),
);

export const hasAcceptedDataProcessingAgreement = serverOperation(
  'hasAcceptedDataProcessingAgreement',
  [],
  answers<boolean>(),
);

/**
 * Accepts the agreement for the caller's customer, once: the signer's name, the company's, and the language that was
 * read.
 */
export const acceptDataProcessingAgreement = serverOperation(
  'acceptDataProcessingAgreement',
  [text(1, 200), text(0, 200), text(2, 5)],
  answers<void>(),
);
