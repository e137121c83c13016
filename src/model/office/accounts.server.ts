import { madeByStrangers, mailsOut } from '#allowances.ts';
import { told } from '#core/i18n/refusals.ts';
import { matchesPattern } from '#core/patterns.ts';
import { onUnprovedLink, sendVerification } from '#platform/server/accounts/mailed-links.ts';
import { userNamed } from '#platform/server/accounts/names.ts';
import { onAccountChange, requireChangeable } from '#platform/server/accounts/own-accounts.ts';
import { hashPassword, inTurnOf, openAccounts } from '#platform/server/accounts/passwords.ts';
import { createAccount } from '#platform/server/accounts/records.ts';
import { takeMuchFrom } from '#platform/server/calls.ts';
import { limitGuesses, limitNamed, limitStrangers } from '#platform/server/guesses.ts';
import { mailOutcome } from '#platform/server/mail.ts';
import { publication } from '#platform/server/publications.ts';
import { Failure } from '#platform/shared/failures.ts';
import type { Call } from '#platform/shared/operation.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { hasRole, plainName, type User, Users } from '#platform/shared/users.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { newPartition } from '../places/partition-ids.server.ts';
import { published } from '../published.ts';
import {
  checkAccountStatus,
  createUserAccount,
  passwordUpdated,
  registerUser,
  setAdminLanguage,
  verifyUserEmail,
} from './account-operations.ts';
import { statusOf } from './account-status.ts';
import { isDemoLogin, isSharedLogin } from './accounts.ts';
import { nowInSeconds } from './balance.server.ts';
import { whoUses } from './daily-use.server.ts';
import { isStrongPassword } from './registration.ts';
import { changeSettings } from './settings.server.ts';
import { noteStranger } from './strangers.server.ts';

interface NewCustomer {
  username: string;
  email: string;
  password: string;
  name?: { firstName: string; lastName: string };
  companyName?: string;
  language?: string;
  /** The member of the staff who makes the account; none for a stranger who registers, from this address. */
  createdBy?: string;
  address?: string;
}

/**
 * Takes an address from an account for which somebody has merely named it: new customers could keep others from registering.
 * The account keeps its user name.
 */
async function freeNamedAddress(email: string): Promise<void> {
  const isMeant = ({ address }: { address: string }) => plainName(address) === plainName(email);
  const holder = await userNamed(email);
  const isNamed = !!holder?.createdBy && !!holder.username && holder.emails?.find(isMeant)?.verified === false;
  if (!isNamed || !(await whoUses(holder.group ?? '')).isStranger) return;
  await Users.update(holder._id, user => {
    user.emails = user.emails?.filter(one => !isMeant(one));
  });
}

/** An e-mail address is a user name for its reader alone: nobody could register with it any more. */
const refuseOthersAddress = (username: string, email: string) =>
  refuseUnless(
    !matchesPattern('email', username) || plainName(username) === plainName(email),
    302,
    'Username already exists',
  );

/** Makes the first admin of a new customer, with a data space of its own. */
async function createCustomer({
  username,
  email,
  password,
  name,
  companyName,
  language,
  createdBy,
  address,
}: NewCustomer) {
  // The password comes first: it takes time, and nobody should wait for that.
  const hashed = await hashPassword(password);
  if (!createdBy) {
    refuseOthersAddress(username, email);
    await freeNamedAddress(email);
  }
  const userId = await createAccount(
    {
      username,
      emails: [{ address: email, verified: false }],
      group: undefined,
      roles: [{ role: 'admin' }],
      ...(name && { profile: name }),
      ...(language && { adminLanguage: language }),
      // A password that the staff chose is to be replaced by its owner.
      ...(createdBy ? { createdBy } : { passwordLastUpdated: nowInSeconds() }),
      // Without a contract there is nothing else to pay from.
      ...(publicSettings().invoicing === 'credits' && { useCredits: true }),
    },
    { hashed },
  );
  const partition = await newPartition(companyName || username);
  if (!createdBy) await noteStranger(partition, address ?? '');
  await Users.update(userId, user => {
    user.group = partition;
  });
  if (companyName) {
    await changeSettings(partition, settings => {
      settings.public = { ...settings.public, companyName };
    });
  }
  return userId;
}

/** The form tells people which field is taken by this code. */
function asTaken(error: unknown): never {
  if (error instanceof Failure && error.code === 302) throw new Failure(404, error.reason);
  throw error;
}

// The answers must not tell a stranger which addresses have an account.
registerUser.serve(({ server }, { email, password, firstName, lastName, username, companyName, language }) =>
  limitGuesses('address', { from: server?.address ?? '' }, async () => {
    const isWhole =
      !!firstName && !!lastName && !!username && matchesPattern('email', email) && isStrongPassword(password);
    refuseUnless(isWhole, 302, 'Some fields are missing or not valid');
    limitStrangers('registration', server?.address ?? '', madeByStrangers.accounts);
    const name = { firstName, lastName };
    const address = server?.address ?? '';
    await inTurnOf(address, () =>
      createCustomer({ username, email, password, name, companyName, language, address }).catch(asTaken),
    );
  }),
);

createUserAccount.serve(async (call, { username, email, password }) => {
  const user = await requireRole(call, ['root', 'admin'], 403, 'createUserAccount - Unauthorized');
  refuseUnless(!!username, 422, 'Username cannot be empty');
  refuseUnless(matchesPattern('email', email), 302, told('register_email_warning', {}, 'Invalid Email address'));
  const inTurn = (work: () => Promise<string>) => inTurnOf(call.server?.address ?? '', work);
  if (hasRole(user, 'root')) return inTurn(() => createCustomer({ username, email, password, createdBy: user._id }));
  if ((await whoUses(user.group ?? '')).isStranger) refuseOthersAddress(username, email);
  const emails = [{ address: email, verified: false }];
  const roles = [{ role: 'gameleader' }];
  return inTurn(() => createAccount({ username, emails, group: user.group, roles, createdBy: user._id }, { password }));
});

setAdminLanguage.serve(async (call, userId, language) => {
  const user = await call.user();
  // On a shared login the language would change on everybody's screen.
  const isOwn = user?._id === userId && !isSharedLogin(user);
  refuseUnless(isOwn || hasRole(user, 'root'), 403, 'setAdminLanguage - Unauthorized');
  await Users.update(userId, user => {
    user.adminLanguage = language;
  });
});

async function signedIn(call: Call): Promise<User> {
  const user = await call.user();
  refuseUnless(!!user, 403, 'Nobody is signed in');
  return user;
}

// Admins and the staff write games, which is the only long thing that anybody sends.
takeMuchFrom(user => hasRole(user, 'root', 'admin'));

openAccounts(isDemoLogin);

// Anybody can register, make accounts with other people's addresses, and have links sent there in the operator's name.
onUnprovedLink(async user => {
  const { name, isStranger } = await whoUses(user.group ?? '');
  if (isStranger) limitNamed('links of strangers', name, mailsOut.linksOfStrangers);
});

onAccountChange(user => {
  refuseUnless(!isSharedLogin(user), 403, 'Unauthorized - this login belongs to a whole group');
  refuseUnless(!isDemoLogin(user), 403, 'Unauthorized - this login is for everybody');
});

// Screens call this after each change. The change itself has noted its time: here it would renew an old password.
passwordUpdated.serve(async call => void (await signedIn(call)));

checkAccountStatus.serve(async call => statusOf(await signedIn(call)));

verifyUserEmail.serve(async (call, typed) => {
  const { _id, emails: [first] = [] } = await signedIn(call);
  const address = typed?.trim();
  refuseUnless(
    !address || matchesPattern('email', address),
    302,
    told('register_email_warning', {}, 'Invalid Email address'),
  );
  await requireChangeable(_id);
  // Whoever has stolen a password would otherwise come back by an address of their own once the owner has changed it.
  const isReplaced = !!address && !!first?.verified && plainName(address) !== plainName(first.address);
  refuseUnless(!isReplaced, 403, 'The address of this account is confirmed already');
  await sendVerification(_id, address, call.server?.login);
  return mailOutcome();
});

const shown = [
  ...(['username', 'emails', 'group', 'roles', 'createdBy', 'credits', 'useCredits'] as const),
  ...(['profile.firstName', 'profile.lastName'] as const),
];

publication(published.Users, {}, ({ user }) => {
  if (!user || !hasRole(user, 'root', 'admin')) return [];
  const customer = hasRole(user, 'root') ? {} : { group: user.group ?? '' };
  return [Users.query({ ...customer, groupId: null, isKeeper: { not: true } }, { fields: shown })];
});
