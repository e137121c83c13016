import { madeByStrangers } from '#allowances.ts';
import { told } from '#core/i18n/refusals.ts';
import { matchesPattern } from '#core/patterns.ts';
import { sendVerification } from '#platform/server/accounts/mailed-links.ts';
import { onAccountChange } from '#platform/server/accounts/own-accounts.ts';
import { inTurnOf } from '#platform/server/accounts/passwords.ts';
import { createAccount } from '#platform/server/accounts/records.ts';
import { takeMuchFrom } from '#platform/server/calls.ts';
import { limitGuesses, limitStrangers } from '#platform/server/guesses.ts';
import { publication } from '#platform/server/publications.ts';
import { Failure } from '#platform/shared/failures.ts';
import type { Call } from '#platform/shared/operation.ts';
import { step } from '#platform/shared/server-step.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { hasRole, type User, Users } from '#platform/shared/users.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { TrovelRoot } from '../partitions.ts';
import { newPartition } from '../places/partition-ids.server.ts';
import { published } from '../published.ts';
import {
  checkAccountStatus,
  createUserAccount,
  passwordUpdated,
  registerUser,
  removeUserAccount,
  setAdminLanguage,
  setHostCreatedBy,
  toggleUserCredits,
  toggleUserRole,
  verifyUserEmail,
} from './account-operations.ts';
import { statusOf } from './account-status.ts';
import { isSharedLogin, peopleOf } from './accounts.ts';
import { nowInSeconds, playsOnCredits } from './balance.server.ts';
import { handOver, heirOf, inherit } from './hand-over.server.ts';
import { isStrongPassword } from './registration.ts';
import { changeSettings } from './settings.server.ts';
import { makeKnown, noteStranger } from './strangers.server.ts';

interface NewCustomer {
  username: string;
  email: string;
  password: string;
  name?: { firstName: string; lastName: string };
  companyName?: string;
  /** The member of the staff who makes the account; none for a stranger who registers, from this address. */
  createdBy?: string;
  address?: string;
}

/** Makes the first admin of a new customer, with a data space of its own. */
async function createCustomer({ username, email, password, name, companyName, createdBy, address }: NewCustomer) {
  // The account comes first: its password takes time, and nobody should wait for that.
  const userId = await createAccount(
    {
      username,
      emails: [{ address: email, verified: false }],
      group: undefined,
      roles: [{ role: 'admin' }],
      ...(name && { profile: name }),
      // A password that the staff chose is to be replaced by its owner.
      ...(createdBy ? { createdBy } : { passwordLastUpdated: nowInSeconds() }),
      // Without a contract there is nothing else to pay from.
      ...(publicSettings().invoicing === 'credits' && { useCredits: true }),
    },
    { password },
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
registerUser.serve(({ server }, { email, password, firstName, lastName, username, companyName }) =>
  limitGuesses('address', { from: server?.address ?? '' }, async () => {
    const isWhole =
      !!firstName && !!lastName && !!username && matchesPattern('email', email) && isStrongPassword(password);
    refuseUnless(isWhole, 302, 'Some fields are missing or not valid');
    limitStrangers('registration', server?.address ?? '', madeByStrangers.accounts);
    const name = { firstName, lastName };
    const address = server?.address ?? '';
    await inTurnOf(address, () =>
      createCustomer({ username, email, password, name, companyName, address }).catch(asTaken),
    );
  }),
);

createUserAccount.serve(async (call, { username, email, password }) => {
  const user = await requireRole(call, ['root', 'admin'], 403, 'createUserAccount - Unauthorized');
  refuseUnless(!!username, 422, 'Username cannot be empty');
  refuseUnless(matchesPattern('email', email), 302, told('register_email_warning', {}, 'Invalid Email address'));
  const inTurn = (work: () => Promise<string>) => inTurnOf(call.server?.address ?? '', work);
  if (hasRole(user, 'root')) return inTurn(() => createCustomer({ username, email, password, createdBy: user._id }));
  const emails = [{ address: email, verified: false }];
  const roles = [{ role: 'gameleader' }];
  return inTurn(() => createAccount({ username, emails, group: user.group, roles, createdBy: user._id }, { password }));
});

const noUser = 'No user found for given ID';

/** People's accounts: the logins of groups and of their hosts come and go with the group. */
const findPerson = (userId: string) => Users.findOne({ _id: userId, groupId: null, isKeeper: { not: true } });

const requireStaff = (call: Call, name: string) => requireRole(call, ['root'], 403, `${name} - Unauthorized`);

async function changePerson<T>(userId: string, change: (user: User) => T): Promise<T | undefined> {
  refuseUnless(!!(await findPerson(userId)), 404, noUser);
  return Users.update(userId, change);
}

/** Whether an account belongs to a customer's office: somebody who works there, or the keeper. */
const isOfOffice = (user: User) => !!user.isKeeper || hasRole(user, 'root', 'admin');

toggleUserRole.serve(async (call, userId, role) => {
  const staff = await requireStaff(call, 'toggleUserRole');
  const { isGiven, next } = await step(async () => {
    const person = await findPerson(userId);
    refuseUnless(!!person, 404, noUser);
    const isGiven = !hasRole(person, role);
    return { isGiven, next: role === 'admin' && !isGiven ? await customerToLead(person) : undefined };
  });
  const change = async () => {
    const { group = '' } = (await findPerson(userId)) ?? {};
    const office = (await Users.find({ group, groupId: null, _id: { not: userId } })).filter(isOfOffice);
    await Users.update(userId, user => {
      const others = (user.roles ?? []).filter(held => held.role !== role || held.scope !== undefined);
      user.roles = isGiven ? [...others, { role }] : others;
      // An admin pays for the teams of the groups that they make, in the way of their customer.
      if (isGiven && role === 'admin' && office.length) user.useCredits = office.some(playsOnCredits);
    });
    if (isGiven) await makeKnown(group);
  };
  if (isGiven && role === 'admin') await inherit(userId);
  if (next) await moveTo(next, userId, staff, change);
  else await step(change);
});

/** The customer to whom a former admin moves: the one for whom they lead games already. */
async function customerToLead({ createdBy = '', group, roles }: User): Promise<string | undefined> {
  const chosen = await findPerson(createdBy);
  // Most admins have an account that the staff made, which says nothing of where they lead.
  const isChosen = hasRole(chosen, 'admin') && chosen?.group !== TrovelRoot && chosen?.group !== group;
  return isChosen && !hasRole({ roles }, 'root') ? chosen?.group : undefined;
}

/** Moves somebody to another customer. All that they have stays with the one whom they leave. */
const moveTo = (customer: string, userId: string, staff: User, change?: () => Promise<void>): Promise<void> =>
  handOver(userId, heirOf(userId, staff), async () => {
    await change?.();
    await Users.update(userId, user => void Object.assign(user, { group: customer, useCredits: false }));
  });

toggleUserCredits.serve(async (call, userId) => {
  await requireStaff(call, 'toggleUserCredits');
  const useCredits = await changePerson(userId, user => {
    user.useCredits = !user.useCredits;
    return user.useCredits;
  });
  const { group = '', roles } = (await findPerson(userId)) ?? {};
  // A customer pays in one way: whoever had another one than their colleagues would play for nothing.
  if (hasRole({ roles }, 'admin') && group !== TrovelRoot) {
    await Users.updateMany(peopleOf(group), colleague => {
      if (hasRole(colleague, 'admin')) colleague.useCredits = useCredits;
    });
  }
  await makeKnown(group);
});

setHostCreatedBy.serve(async (call, leaderId, adminId) => {
  const staff = await requireStaff(call, 'setHostCreatedBy');
  const next = await step(async () => {
    const [leader, admin] = [await findPerson(leaderId), await findPerson(adminId)];
    refuseUnless(!!leader && !!admin && hasRole(admin, 'root', 'admin'), 404, noUser);
    await Users.update(leaderId, draft => {
      draft.createdBy = adminId;
    });
    // Whoever leads the games of a customer has to see them.
    return !hasRole(leader, 'root', 'admin') && leader.group !== admin.group ? admin.group : undefined;
  });
  if (next) await moveTo(next, leaderId, staff);
});

removeUserAccount.serve(async (call, userId) => {
  const user = await requireRole(call, ['root', 'admin'], 403, 'removeUserAccount - Unauthorized');
  await step(async () => {
    const removed = await findPerson(userId);
    const isStaff = hasRole(user, 'root');
    refuseUnless(!!removed && (isStaff || removed.group === user.group), 404, noUser);
    const isAllowed = userId !== user._id && (isStaff || !hasRole(removed, 'root'));
    refuseUnless(isAllowed, 403, 'removeUserAccount - Unauthorized');
  });
  await handOver(userId, heirOf(userId, user), () => Users.remove(userId));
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

onAccountChange(user => refuseUnless(!isSharedLogin(user), 403, 'Unauthorized - this login belongs to a whole group'));

// Screens call this after each change. The change itself has noted its time: here it would renew an old password.
passwordUpdated.serve(async call => void (await signedIn(call)));

checkAccountStatus.serve(async call => statusOf(await signedIn(call)));

verifyUserEmail.serve(async (call, typed) => {
  const { _id } = await signedIn(call);
  const address = typed?.trim();
  refuseUnless(
    !address || matchesPattern('email', address),
    302,
    told('register_email_warning', {}, 'Invalid Email address'),
  );
  await sendVerification(_id, address, call.server?.login);
});

const shown = [
  ...['username', 'emails', 'group', 'roles', 'createdBy', 'credits', 'useCredits'],
  ...['profile.firstName', 'profile.lastName'],
];

publication(published.Users, {}, ({ user }) => {
  if (!user || !hasRole(user, 'root', 'admin')) return [];
  const customer = hasRole(user, 'root') ? {} : { group: user.group ?? '' };
  return [Users.query({ ...customer, groupId: null, isKeeper: { not: true } }, { fields: shown })];
});
