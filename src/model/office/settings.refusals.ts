/*
 * Lists for each settings operation, and for the release notes, sample arguments and the callers
 * that are refused, with the code and reason they get. An empty list of refusals means that the
 * operation turns nobody away, not that everybody gets the same answer.
 */
import { allBut, type Refusals, to } from '../testing/refusals.ts';

/**
 * Puts the account 'adminA' before the other arguments, as the operations that change settings
 * expect.
 */
const ofAdmin = (...args: unknown[]) => ({
  args: ['adminA', ...args],
  refused: to(allBut('root', 'admin'), 400, 'Unauthorized'),
});

export default {
  getSettingsForUserGroup: { args: ['acme'], refused: {} },
  getPublicSettingsKey: { args: [{ key: 'app', group: 'acme' }], refused: {} },
  getCompanyInfo: { args: [], refused: {} },
  getReleaseUpdates: { args: ['en'], refused: {} },
  hasAcceptedDataProcessingAgreement: { args: [], refused: {} },
  getAdminSecondaryEmails: {
    args: ['adminA'],
    refused: to(allBut('root', 'admin'), 403, 'Unauthorized to get E-mails'),
  },
  addAdminSecondaryEmail: ofAdmin('me@acme.example'),
  removeAdminSecondaryEmail: ofAdmin('me@acme.example'),
  setCreditsWarningThreshold: ofAdmin(5),
  acceptDataProcessingAgreement: {
    args: ['Ada', 'Acme', 'en'],
    refused: to(
      allBut('root', 'admin', 'colleague', 'strangeAdmin'),
      403,
      'acceptDataProcessingAgreement - Unauthorized',
    ),
  },
} satisfies Refusals;
