import { inPartition, lock, outsidePartitions } from '#platform/server/binding.ts';
import { job } from '#platform/server/jobs.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { step } from '#platform/shared/server-step.ts';
import { hasRole, type User, Users } from '#platform/shared/users.ts';
import { refuseUnless } from '../access.ts';
import { passOnMails } from '../mails/authors-mails.server.ts';
import { homeOf } from '../partitions.ts';
import { Games, GameTypes, Groups, Integrations, Themes, Transactions } from '../registry.ts';
import { changeCredits } from './balance.server.ts';
import { Purchases } from './purchases.ts';

// All that an account has stays with its customer when somebody leaves. While nobody is admin, a keeper has it.

const openGroupsOf = (user: string) => ({ user, archived: { not: true } }) as const;

const othersOf = ({ _id, group = '' }: User) =>
  Users.find({ group, groupId: null, _id: { not: _id } }, { sort: { created: 1 } });

/**
 * The account that gets what somebody leaves: the colleague who removes theirs, else the customer's eldest admin, else
 * its keeper. Nobody when there is nothing to have.
 */
export const heirOf = (userId: string, remover: User) => async (): Promise<string | undefined> => {
  const leaver = await Users.findOne(userId);
  if (!leaver?.group) return undefined;
  if (leaver.group === remover.group) return remover._id;
  const others = await othersOf(leaver);
  const heir = others.find(other => hasRole(other, 'root', 'admin')) ?? others.find(({ isKeeper }) => isKeeper);
  if (heir) return heir._id;
  const isNeeded = (others.length > 0 && hasRole(leaver, 'admin')) || (await hasAnything(leaver));
  return isNeeded ? Users.insert({ group: leaver.group, isKeeper: true, roles: [], created: serverNow() }) : undefined;
};

async function hasAnything({ _id: user, credits }: User): Promise<boolean> {
  if (credits || (await Groups.count(openGroupsOf(user)))) return true;
  return (await Games.count({ user })) + (await GameTypes.count({ user })) > 0;
}

/**
 * Gives a new admin all that the customer's keeper has and, where there is no other admin, what former ones still have.
 */
export async function inherit(userId: string): Promise<void> {
  const sources = await step(async () => {
    const heir = await Users.findOne(userId);
    if (!heir?.group) return [];
    const others = await othersOf(heir);
    const isFirst = !others.some(other => hasRole(other, 'root', 'admin'));
    const former = others.filter(other => other.isKeeper || (isFirst && !hasRole(other, 'api')));
    return [...former.map(({ _id }) => _id), ...(await goneOwners(heir.group)).keys()];
  });
  const heir = async () => {
    refuseUnless((await Users.count({ _id: userId })) > 0, 404, 'No user found for given ID');
    return userId;
  };
  for (const source of sources) await handOver(source, heir, () => Users.remove({ _id: source, isKeeper: true }));
}

/**
 * Removed accounts that still own games and game types, from the time before there were keepers, with their customers.
 */
async function goneOwners(customer?: string): Promise<Map<string, string>> {
  const read = async () => {
    const fields = { fields: ['user', '_groupId'] };
    return [...(await Games.find({}, fields)), ...(await GameTypes.find({}, fields))];
  };
  const owners = new Map<string, string>();
  for (const record of await (customer ? inPartition(customer, read) : read())) {
    const home = homeOf(record);
    if (record.user && home && (!customer || home === customer)) owners.set(record.user, home);
  }
  const left = await Users.find({ _id: { in: [...owners.keys()] } }, { fields: ['group'] });
  for (const { _id } of left) owners.delete(_id);
  return owners;
}

/** Gives what removed accounts still own to the admin whom their customer has by now. */
const endGoneOwners = job(
  'games of removed accounts',
  () =>
    outsidePartitions(async () => {
      for (const [owner, group] of await goneOwners()) {
        const people = await Users.find({ group, groupId: null }, { sort: { created: 1 } });
        const heir = people.find(person => hasRole(person, 'admin'));
        const findHeir = async () => heir && (await Users.findOne(heir._id))?._id;
        if (heir) await handOver(owner, findHeir, async () => {});
      }
    }),
  { outside: 'database' },
);

export async function findGoneOwners(): Promise<void> {
  if ((await goneOwners()).size) await endGoneOwners.soon(undefined);
}

/** Gives all that an account has to its heir, where there is one, and then ends the account or its role, in steps. */
export async function handOver(
  from: string,
  findHeir: () => Promise<string | undefined>,
  end: () => Promise<unknown>,
): Promise<void> {
  await outsidePartitions(async () => {
    for (let isOver = false; !isOver; ) {
      const heir = await step(async () => {
        const found = await findHeir();
        if (found) await payAlike(from, found);
        return found;
      });
      if (heir) await handOverGroups(from, heir);
      isOver = await step(async () => {
        if (heir && !(await handOverRest(from, heir))) return false;
        await end();
        return true;
      });
    }
  });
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
  const groupIds = await step(async () =>
    (await Groups.find(openGroupsOf(from), { fields: ['user'] })).map(({ _id }) => _id),
  );
  for (const groupId of groupIds) {
    await step(async () => {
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
    account.useCredits = true;
  });
  await changeCredits(to, left);
}

/**
 * Hands over all but the groups: games without an owner could be neither changed nor played. The credits go along,
 * which the customer has paid for. False when there are groups again, which the account made meanwhile, or when the
 * heir has gone.
 */
async function handOverRest(user: string, to: string): Promise<boolean> {
  // The heir may be leaving, too.
  for (const account of [user, to].sort()) await lock(`what ${account} has`);
  const [heir, leaver] = [await Users.findOne(to), await Users.findOne(user)];
  if (!heir || (await Groups.count(openGroupsOf(user)))) return false;
  if (!leaver) await restoreCredits(user, to);
  for (const owned of [GameTypes, Games, Themes]) {
    await owned.updateMany({ user }, record => {
      record.user = to;
    });
  }
  await Users.updateMany({ createdBy: user }, made => {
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
    account.credits = 0;
    return left;
  });
  if (credits) await changeCredits(to, credits);
  // A customer is told by the accounts that have a shared game: without one it could never be taken back.
  await GameTypes.updateMany({ gameTypePublicUsers: { has: user } }, gameType => {
    const others = gameType.gameTypePublicUsers?.filter(other => other !== user) ?? [];
    gameType.gameTypePublicUsers = [...new Set([...others, to])];
  });
  return true;
}
