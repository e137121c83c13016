import { job, repeatingJob } from '#platform/server/jobs.ts';
import { underLease } from '#platform/server/leases.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { outsidePartitions, whereMade } from '#platform/server/partitions-and-locks.ts';
import { everyNight } from '#platform/server/rhythms.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { stage } from '#platform/shared/server-work.ts';
import { hasRole, type User, Users } from '#platform/shared/users.ts';
import { refuseUnless } from '../access.ts';
import { passOnMails } from '../mails/authors-mails.server.ts';
import { homeOf, TrovelRoot } from '../partitions.ts';
import type { Group } from '../places/groups.ts';
import { Games, GameTypes, Groups, Integrations, Themes, Transactions } from '../registry.ts';
import { changeCredits } from './balance.server.ts';
import { endPurchasesOf } from './purchases.server.ts';
import { Purchases } from './purchases.ts';

// All that an account has stays with its customer when somebody leaves. While nobody is admin, a keeper has it.

const openGroupsOf = (user: string) => ({ user, archived: { not: true } }) as const;

const eldestFirst = { sort: { created: 1 } } as const;

const othersOf = ({ _id, group = '' }: User) => Users.find({ group, groupId: null, _id: { not: _id } }, eldestFirst);

/** The eldest admin, or else a program that is one. */
function eldestAdmin(people: readonly User[]): User | undefined {
  const admins = people.filter(person => hasRole(person, 'root', 'admin'));
  return admins.find(admin => !hasRole(admin, 'api')) ?? admins[0];
}

type FindHeir = () => Promise<string | undefined>;

/**
 * The account that gets what somebody leaves: the colleague who removes theirs, else the customer's eldest admin, else
 * its keeper. Nobody when there is nothing to have. Refused when the remover has left the office meanwhile.
 */
export const heirOf =
  (userId: string, { _id: removerId }: User): FindHeir =>
  async () => {
    const [leaver, remover] = [await Users.findOne(userId), await Users.findOne(removerId)];
    refuseUnless(hasRole(remover, 'root', 'admin'), 403, 'Unauthorized');
    if (!leaver?.group) return undefined;
    if (leaver.group === remover?.group) return removerId;
    const others = await othersOf(leaver);
    const heir = eldestAdmin(others) ?? others.find(({ isKeeper }) => isKeeper);
    if (heir) return heir._id;
    const isNeeded = (others.length > 0 && hasRole(leaver, 'admin')) || (await hasAnything(leaver));
    return isNeeded
      ? Users.insert({ group: leaver.group, isKeeper: true, roles: [], created: serverNow() })
      : undefined;
  };

/**
 * The admin who gets what a colleague has who leaves the office and stays with the customer. Nobody where there is none:
 * Locations of a keeper take no new groups. Programs keep what they have.
 */
const heirInOffice =
  (userId: string): FindHeir =>
  async () => {
    const leaver = await Users.findOne(userId);
    // The staff see all that the operator has, whoever owns it.
    if (!leaver?.group || leaver.group === TrovelRoot || hasRole(leaver, 'api')) return undefined;
    return eldestAdmin(await othersOf(leaver))?._id;
  };

async function hasAnything({ _id: user, credits }: User): Promise<boolean> {
  if (credits || (await Groups.count(openGroupsOf(user)))) return true;
  return (await Games.count({ user })) + (await GameTypes.count({ user })) > 0;
}

/** Lets somebody who has given up their games go on leading them: those whom the staff or a program made do already. */
async function leadFor(owner: string, userId: string): Promise<void> {
  const { createdBy } = (await Users.findOne(userId)) ?? {};
  if (createdBy && hasRole(await Users.findOne(createdBy), 'root', 'api')) return;
  await Users.update(userId, leader => {
    leader.createdBy = owner;
  });
}

/**
 * Gives a new admin all that the customer's keeper has and, where there is no other admin, what former ones still have.
 */
export async function inherit(userId: string): Promise<void> {
  const { group: customer } = (await Users.findOne(userId)) ?? {};
  const sources = await stage(async () => {
    const heir = await Users.findOne(userId);
    if (!heir?.group) return [];
    const others = await othersOf(heir);
    const former = others.filter(other => other.isKeeper || (!eldestAdmin(others) && !hasRole(other, 'api')));
    const gone = (await goneOwners(heir.group)).map(({ owner }) => ({ source: owner, at: customer }));
    return [...former.map(({ _id }) => ({ source: _id, at: undefined })), ...gone];
  });
  const heir = async () => {
    refuseUnless((await Users.count({ _id: userId })) > 0, 404, 'No user found for given ID');
    return userId;
  };
  for (const { source, at } of sources) {
    await handOver(
      source,
      heir,
      async () => {
        await Users.remove({ _id: source, isKeeper: true });
        await leadFor(userId, source);
      },
      at,
    );
  }
}

interface GoneOwner {
  owner: string;
  customer: string;
}

/**
 * Removed accounts that still own anything at a customer: they made it while they were removed, or an earlier version left
 * it with them.
 */
async function goneOwners(customer?: string): Promise<GoneOwner[]> {
  const owners = new Map<string, GoneOwner>();
  const read = async () => {
    const fields = { fields: ['user', '_groupId'] } as const;
    const games = [
      await GameTypes.find({}, fields),
      await Games.find({}, fields),
      await Themes.find({}, fields),
    ].flat();
    for (const record of games) note(record);
    const groups = oneByOne(Groups, { archived: { not: true } }, { ...fields, limit: 1000 });
    for await (const group of groups) note(group);
  };
  const note = (record: Pick<Group, 'user' | '_groupId'>) => {
    const [owner, home] = [record.user, homeOf(record)];
    if (owner && home) owners.set(`${owner} ${home}`, { owner, customer: home });
  };
  await (customer ? whereMade(customer, read) : outsidePartitions(read));
  const ids = [...new Set(Array.from(owners.values(), ({ owner }) => owner))];
  const left = new Set((await Users.find({ _id: { in: ids } }, { fields: ['group'] })).map(({ _id }) => _id));
  return [...owners.values()].filter(({ owner }) => !left.has(owner));
}

/** Gives what a removed account still owns at a customer to the admin there, or else to the keeper. */
const endGoneOwner = job<GoneOwner>(
  'gone owner',
  async ({ owner, customer }) => {
    const findHeir = async () => {
      const people = await Users.find({ group: customer, groupId: null }, eldestFirst);
      return (eldestAdmin(people) ?? people.find(({ isKeeper }) => isKeeper))?._id;
    };
    if (!(await Users.count({ _id: owner }))) await handOver(owner, findHeir, async () => {}, customer);
  },
  { outside: 'database' },
);

export async function endGoneOwners(): Promise<void> {
  for (const gone of await goneOwners()) await endGoneOwner.soon(gone);
}

repeatingJob('gone owners', everyNight, endGoneOwners, { outside: 'database' });

/** Milliseconds in which a call ends that was under way when its account left: it may make a hundred groups. */
const lastCallMs = 60_000;
const afterLastCall = () => new Date(serverNow() + lastCallMs);

/** Hands over what somebody has at their customer who leaves the office, and lets them go on leading these games. */
async function handToOffice(userId: string, leave: () => Promise<unknown>, at?: string): Promise<void> {
  const end = async (heir: string | undefined) => {
    await leave();
    if (heir) await leadFor(heir, userId);
  };
  await handOver(userId, heirInOffice(userId), end, at);
}

/** Ends somebody's work in the office; what is made for them until their last call is over goes to the heir, too. */
export async function leaveOffice(userId: string, leave: () => Promise<unknown>): Promise<void> {
  await handToOffice(userId, leave);
  await endFormerAdmin.schedule(`last games of ${userId}`, afterLastCall(), userId);
}

const isOfOffice = (person: User): boolean => !!person.isKeeper || hasRole(person, 'root', 'admin', 'api');

const endFormerAdmin = job<string>(
  'former admin',
  async userId => {
    const person = await Users.findOne(userId);
    // Somebody may have given the role back meanwhile.
    if (person && !isOfOffice(person)) await handToOffice(userId, async () => {}, person.group);
  },
  { outside: 'database' },
);

/** Earlier versions left groups and credits with people who are admins no more, where nobody else reaches them. */
export async function endFormerAdmins(): Promise<void> {
  const people = await Users.find({ groupId: null });
  const led = new Set(people.filter(person => hasRole(person, 'admin')).map(({ group }) => group));
  for (const person of people) {
    const { _id, group = '' } = person;
    if (!led.has(group) || isOfOffice(person)) continue;
    if (await whereMade(group, () => hasAnything(person))) await endFormerAdmin.soon(_id);
  }
}

repeatingJob('former admins', everyNight, endFormerAdmins, { outside: 'database' });

/** Ends an account; what it makes until its last call is over goes to the heir, too. */
export async function removeAccount(userId: string): Promise<void> {
  const { group: customer } = (await Users.findOne(userId)) ?? {};
  await Users.remove(userId);
  await endPurchasesOf(userId);
  if (!customer) return;
  await endGoneOwner.schedule(`last games of ${userId}`, afterLastCall(), { owner: userId, customer });
}

/**
 * Gives all that an account has to its heir, where there is one, and then ends the account or its role, in stages. One
 * after the other at each customer: two who leave at once would be each other's heirs. Where a customer is named, what the
 * account has there alone: the staff make games for many.
 */
export async function handOver(
  from: string,
  findHeir: FindHeir,
  end: (heir: string | undefined) => Promise<unknown>,
  at?: string,
): Promise<void> {
  const { group } = (await Users.findOne(from)) ?? {};
  const work = async () => {
    for (let isOver = false; !isOver; ) {
      const heir = await stage(async () => {
        const found = await findHeir();
        if (found) await payAlike(from, found);
        return found;
      });
      if (heir) await handOverGroups(from, heir);
      isOver = await stage(async () => {
        if (heir && !(await handOverRest(from, heir))) return false;
        await end(heir);
        return true;
      });
    }
  };
  await underLease(`hand-over at ${group ?? at}`, () => (at ? whereMade(at, work) : outsidePartitions(work)));
}

/** Lets the heir pay as the other admins do, before the first group comes: its owner pays for its teams. */
async function payAlike(from: string, to: string): Promise<void> {
  const [leaver, heir] = [await Users.findOne(from), await Users.findOne(to)];
  if (!leaver?.useCredits || (hasRole(heir, 'admin') && !hasRole(leaver, 'admin'))) return;
  await Users.update(to, account => {
    account.useCredits = true;
  });
}

/** Hands groups over one by one: each may be played, and waits for a moment only. */
async function handOverGroups(from: string, to: string): Promise<void> {
  const groupIds = await stage(async () =>
    (await Groups.find(openGroupsOf(from), { fields: ['user'] })).map(({ _id }) => _id),
  );
  for (const groupId of groupIds) {
    await stage(async () => {
      await Groups.update(groupId, group => {
        if (group.user === from) group.user = to;
        // A colleague's Location stays theirs: results are mailed in its owner's name.
        if (group.game.user === from) group.game.user = to;
      });
    });
  }
}

/**
 * Gives the heir the credits of an account that was removed before there were keepers: its records still tell them.
 */
async function restoreCredits(from: string, to: string): Promise<void> {
  const paid = await Transactions.find({
    userId: from,
    transactionType: 'deposit',
    status: { in: ['COMPLETE', 'FREE'] },
  });
  const used = await Transactions.find({ userId: from, transactionType: { not: 'deposit' } }, { fields: ['amount'] });
  const sum = (records: readonly { amount: number }[]) => records.reduce((total, { amount }) => total + amount, 0);
  const left = sum(paid) - sum(used);
  if (left <= 0) return;
  await Users.update(to, account => {
    // An admin pays as the customer does by now. Where nobody is admin, these credits alone tell how it paid.
    if (!hasRole(account, 'admin')) account.useCredits = true;
  });
  await changeCredits(to, left);
}

/**
 * Hands over all but the groups: games without an owner could be neither changed nor played. The credits go along,
 * which the customer has paid for. False when there are groups again, which the account made meanwhile, or when the
 * heir has gone.
 */
async function handOverRest(user: string, to: string): Promise<boolean> {
  const [heir, leaver] = [await Users.findOne(to), await Users.findOne(user)];
  if (!heir || (await Groups.count(openGroupsOf(user)))) return false;
  if (!leaver) await restoreCredits(user, to);
  for (const owned of [GameTypes, Games, Themes]) {
    await owned.updateMany({ user }, record => {
      record.user = to;
    });
  }
  // Somebody of the staff who has gone has made accounts of many customers.
  await Users.updateMany({ createdBy: user, ...(!leaver && { group: heir.group }) }, made => {
    made.createdBy = to;
  });
  // Without the connection guests who have booked would find no game.
  for (const kept of [Integrations, Transactions, Purchases]) {
    await kept.updateMany({ userId: user }, record => {
      record.userId = to;
    });
  }
  // Waiting mails need the proof of an address, which a keeper never has.
  if (!heir.isKeeper) await passOnMails(user, to);
  // The credits are taken from the account as it is now: its games have paid from it until their hand-over.
  const credits = await Users.update(user, account => {
    const left = account.credits;
    Object.assign(account, { credits: 0, useCredits: false });
    return left;
  });
  if (credits) await changeCredits(to, credits);
  // A customer is told by the accounts that have a shared game: without one it could never be taken back.
  await outsidePartitions(() =>
    GameTypes.updateMany({ gameTypePublicUsers: { has: user } }, gameType => {
      const others = gameType.gameTypePublicUsers?.filter(other => other !== user) ?? [];
      gameType.gameTypePublicUsers = [...new Set([...others, to])];
    }),
  );
  return true;
}
