import type { Call } from '#platform/shared/operation.ts';
import { stage } from '#platform/shared/server-work.ts';
import { hasRole, type User, Users } from '#platform/shared/users.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { TrovelRoot } from '../partitions.ts';
import { removeUserAccount, setHostCreatedBy, toggleUserCredits, toggleUserRole } from './account-operations.ts';
import { peopleOf } from './accounts.ts';
import { playsOnCredits } from './balance.server.ts';
import { handOver, heirOf, inherit, leaveOffice, removeAccount } from './hand-over.server.ts';
import { makeKnown } from './strangers.server.ts';

/** What the staff and admins change in people's accounts: roles, the way to pay, the customer, and their end. */

const noUser = 'No user found for given ID';

/** People's accounts: the logins of groups and of their hosts come and go with the group. */
const findPerson = (userId: string) => Users.findOne({ _id: userId, groupId: null, isKeeper: { not: true } });

const requireStaff = (call: Call, name: string) => requireRole(call, ['root'], 403, `${name} - Unauthorized`);

/** Whether an account belongs to a customer's office: somebody who works there, or the keeper. */
const isOfOffice = (user: User) => !!user.isKeeper || hasRole(user, 'root', 'admin');

toggleUserRole.serve(async (call, userId, role) => {
  const staff = await requireStaff(call, 'toggleUserRole');
  const { isGiven, next } = await stage(async () => {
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
  else if (isGiven || role !== 'admin') await stage(change);
  else await leaveOffice(userId, change);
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
  const person = await findPerson(userId);
  refuseUnless(!!person, 404, noUser);
  const useCredits = await Users.update(userId, user => {
    user.useCredits = !user.useCredits;
    return user.useCredits;
  });
  const { group = '', roles } = person;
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
  const next = await stage(async () => {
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
  await stage(async () => {
    const removed = await findPerson(userId);
    const isStaff = hasRole(user, 'root');
    refuseUnless(!!removed && (isStaff || removed.group === user.group), 404, noUser);
    const isAllowed = userId !== user._id && (isStaff || !hasRole(removed, 'root'));
    refuseUnless(isAllowed, 403, 'removeUserAccount - Unauthorized');
  });
  await handOver(userId, heirOf(userId, user), () => removeAccount(userId));
});
