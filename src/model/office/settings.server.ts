/*
 * Serves the settings of customers, of which there is one document for each partition. Reads look
 * it up by its group across all partitions, as it need not lie in the customer's own. Changes
 * first check the caller, then find the partition of the named account, and mostly go through one
 * function that creates the document when there is none. The public lookup falls back on the
 * settings of the deployment.
 */
import { mailsOut } from '#allowances.ts';
import { quotedName } from '#core/contact-address.ts';
import { told } from '#core/i18n/refusals.ts';
import {
  currentPartition,
  inPartition,
  lock,
  outsidePartitions,
  partitionOf,
} from '#platform/server/partitions-and-locks.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { Draft } from '#platform/shared/documents.ts';
import { selection } from '#platform/shared/filters.ts';
import type { Call } from '#platform/shared/operation.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { hasRole } from '#platform/shared/users.ts';
import { refuseUnless, requireRole, visiblePartition } from '../access.ts';
import { type CustomerSettings, Settings } from './settings.ts';
import {
  acceptDataProcessingAgreement,
  addAdminSecondaryEmail,
  getAdminSecondaryEmails,
  getCompanyInfo,
  getPublicSettingsKey,
  getSettingsForUserGroup,
  hasAcceptedDataProcessingAgreement,
  removeAdminSecondaryEmail,
  setCreditsWarningThreshold,
} from './settings-operations.ts';

/**
 * The group is unique, so there is at most one document to find; a customer that has saved nothing
 * gives undefined.
 */
export const settingsOf = (partition: string): Promise<CustomerSettings | undefined> =>
  outsidePartitions(() => Settings.findOne({ group: partition }));

export const callersSettings = () => settingsOf(currentPartition() ?? '');

/** Changes a customer's settings, which begin with the first change, and gives the number of changed documents. */
export async function changeSettings(partition: string, change: (settings: Draft<CustomerSettings>) => void) {
  // Without the lock two first changes at once could both find no settings and both insert them,
  // and the unique group would fail one. The key holds the partition, so customers don't wait for
  // each other.
  await lock(`settings ${partition}`);
  // Inserted inside the customer's partition, so that the new document belongs to the customer and
  // not to the partition of a caller from the staff.
  if (!(await settingsOf(partition))) await inPartition(partition, () => Settings.insert({ group: partition }));
  // The operator may have stored the settings in its own partition.
  return outsidePartitions(() => Settings.updateMany({ group: partition }, change));
}

const usersView = ['group', 'public'];
/** What admins see of the settings. The keys of outside services, which stand among those for e-mail, are left out. */
const adminsView = [
  ...usersView,
  'private.MAIL_TO',
  'private.dataProcessingAgreement',
  'private.emailSettings.POSTMARK_MAIL_FROM_EMAILS',
];

// Null stands both for a customer that the caller may not see and for one without settings, so the
// answer doesn't tell which it is.
getSettingsForUserGroup.serve(async (call, named) => {
  const user = await call.user();
  const partition = visiblePartition(user, named);
  const settings = partition && (await settingsOf(partition));
  return settings ? selection(hasRole(user, 'root', 'admin') ? adminsView : usersView)(settings) : null;
});

/**
 * The only settings of the deployment that the public lookup gives out; another key ends in an
 * empty string.
 */
const ofDeployment = ['app', 'appName', 'companyName', 'appStore'] as const;

getPublicSettingsKey.serve(async (_call, { key, group, customApp, searchDomain }) => {
  const { host, origin } = searchDomain ?? {};
  // An origin alone is not enough: without a group or an app key the host must be there.
  refuseUnless(!!group || !!customApp || !!host, 400, 'Not Authorized - getSettingsKey');
  // With a group this is one document at most. Otherwise the public parts of all customers are
  // read, to search their editions.
  const all = await outsidePartitions(() => Settings.find(group ? { group } : {}, { fields: ['public'] }));
  const domainsOf = (settings: (typeof all)[number]) => settings.public?.domains ?? [];
  // A group goes before an app key, and an app key before the address. The test on the origin
  // keeps an edition without a domain from matching a query without an origin.
  const customer = group
    ? all[0]
    : all.find(settings =>
        domainsOf(settings).some(({ app, domain }) => (customApp ? app === customApp : !!origin && domain === origin)),
      );
  // A customer that has stored other settings alone has no name of its own.
  if (customer?.public?.companyName && key === 'companyName') return customer.public.companyName;
  // A customer with editions does not fall back on the deployment: if the edition or the key is
  // missing, the answer is an empty string.
  if (customer?.public?.domains) {
    const edition = customer.public.domains.find(({ app, domain }) =>
      customApp ? app?.includes(customApp) : !!host && domain?.includes(host),
    );
    // The map holds the edition's own entries only. Indexing the object with a key like
    // 'constructor' would reach what it inherits.
    return new Map<string, unknown>(Object.entries(edition ?? {})).get(key) ?? '';
  }
  const known = ofDeployment.find(name => name === key);
  return (known && publicSettings()[known]) ?? '';
});

getCompanyInfo.serve(async () => {
  const { companyName } = (await callersSettings())?.public ?? {};
  return companyName === undefined ? {} : { companyName };
});

/** Whether the caller may change these settings: the staff may for every customer, admins for their own. */
async function mayChange(call: Call, userId: string): Promise<boolean> {
  const user = await call.user();
  // An admin must name its own account; the id of another account of the same customer is refused.
  return hasRole(user, 'root') || (hasRole(user, 'admin') && user?._id === userId);
}

/**
 * The right is checked before the account is looked up, so a caller without it gets the same 400
 * whether or not the account exists. The 404 keeps settings from being created for no partition.
 */
async function partitionToChange(call: Call, userId: string): Promise<string> {
  refuseUnless(await mayChange(call, userId), 400, 'Unauthorized');
  const partition = await partitionOf(userId);
  refuseUnless(partition !== '', 404, 'No user found for given ID');
  return partition;
}

// Has its own check because the code and reason differ from those for changes. Without settings
// the list is empty.
getAdminSecondaryEmails.serve(async (call, userId) => {
  refuseUnless(await mayChange(call, userId), 403, 'Unauthorized to get E-mails');
  return (await settingsOf(await partitionOf(userId)))?.private?.MAIL_TO ?? [];
});

const run = String.raw`[^\s<>()[\]\\.,;:@"]+`;
const emailAddress = new RegExp(
  String.raw`^(?:${run}(?:\.${run})*|${quotedName})@(?:\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[A-Za-z0-9-]+\.)+[A-Za-z]{2,})$`,
);

addAdminSecondaryEmail.serve(async (call, userId, address) => {
  const partition = await partitionToChange(call, userId);
  refuseUnless(emailAddress.test(address), 302, told('register_email_warning', {}, 'Invalid Email address'));
  // A known address returns before the limit is tested, so adding it again to a full list is no
  // error.
  return changeSettings(partition, settings => {
    settings.private ??= {};
    const { MAIL_TO: present = [] } = settings.private;
    if (present.includes(address)) return;
    refuseUnless(present.length < mailsOut.toOffice, 302, told('admin_settings_most_addresses'));
    settings.private.MAIL_TO = [...present, address];
  });
});

removeAdminSecondaryEmail.serve(async (call, userId, address) => {
  const partition = await partitionToChange(call, userId);
  // Doesn't create settings as the other changes do: for a customer without them it changes 0
  // documents.
  return outsidePartitions(() =>
    Settings.updateMany({ group: partition }, settings => {
      if (settings.private?.MAIL_TO) {
        settings.private.MAIL_TO = settings.private.MAIL_TO.filter(other => other !== address);
      }
    }),
  );
});

setCreditsWarningThreshold.serve(async (call, userId, value) => {
  const partition = await partitionToChange(call, userId);
  // Rounding comes before the range check: 0.5 becomes 1 and passes, 999.5 becomes 1000 and is
  // refused. Null becomes 0, and text such as 'many' becomes NaN, which fails both comparisons.
  const threshold = Math.round(Number(value));
  refuseUnless(threshold >= 1 && threshold <= 999, 404, 'Threshold must be between 1 and 999');
  return changeSettings(partition, settings => {
    settings.public = { ...settings.public, CREDITS_THRESHOLD: threshold };
  });
});

hasAcceptedDataProcessingAgreement.serve(
  async () => !!(await callersSettings())?.private?.dataProcessingAgreement?.acceptedTimestamp,
);

// The form sends the company's name as it read it. What binds the customer is the name in its settings.
acceptDataProcessingAgreement.serve(async (call, name, _companyName, language) => {
  const user = await requireRole(call, ['root', 'admin'], 403, 'acceptDataProcessingAgreement - Unauthorized');
  // Kept in whole seconds.
  const acceptedTimestamp = Math.floor(serverNow() / 1000);
  // The check for an earlier signature runs inside the change, after the lock, so of two admins
  // who sign at once the second finds the first. Signing again succeeds and changes nothing.
  await changeSettings(currentPartition() ?? '', settings => {
    // An agreement is made once: the first signature stands.
    if (settings.private?.dataProcessingAgreement?.acceptedTimestamp) return;
    const companyName = settings.public?.companyName ?? '';
    const dataProcessingAgreement = { acceptedTimestamp, name, companyName, language, userId: user._id };
    settings.private = { ...settings.private, dataProcessingAgreement };
  });
});
