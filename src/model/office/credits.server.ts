import { inPartitionOf, lock, outsidePartitions, transaction } from '#platform/server/partitions-and-locks.ts';
import { Users } from '#platform/shared/users.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { customerOf } from '../partitions.ts';
import { today } from '../places/game-day.ts';
import { type Group, Groups, plannedTeams } from '../places/groups.ts';
import { type Team, Teams } from '../play/teams.ts';
import {
  changeCredits,
  knowContracts,
  nowInSeconds,
  payerOf,
  playsOnCredits,
  recordDeposit,
} from './balance.server.ts';
import { PrepaidTransactions, Transactions } from './billing.ts';
import { addRootCredits, checkCreditExceeded, removeTeamUsage } from './credit-operations.ts';
import { makeKnown } from './strangers.server.ts';
import { addUsageTransaction } from './usage.ts';

const creditsOfTeam = 1;

addUsageTransaction.serve((groupId, teamId) =>
  outsidePartitions(() =>
    transaction(async () => {
      await lock(`group ${groupId}`);
      const [group, team] = [await Groups.findOne(groupId), await Teams.findOne({ _id: teamId, groupId })];
      if (!group || !team || team.isBilledByMonth !== undefined) return;
      const isOnContract = (await knowContracts(customerOf(group)))(customerOf(group));
      const isPaid = await isPaidInAdvance(group, isOnContract);
      const owner = isPaid ? undefined : await payerOf(group);
      await Teams.update(teamId, draft => {
        draft.isBilledByMonth = isOnContract && !isPaid && !owner;
      });
      if (!owner) return;
      if (await countTeam(group, owner._id, team)) await changeCredits(owner._id, -creditsOfTeam);
    }),
  ),
);

/** Whether a month's bill counts the group as prepaid: then its teams cost nothing, however its customer pays by now. */
async function isPaidInAdvance({ _id: groupId, groupPaymentMethod }: Group, isOnContract: boolean): Promise<boolean> {
  if (groupPaymentMethod !== 'prepaid') return false;
  const { isBilledByMonth = isOnContract } = (await PrepaidTransactions.findOne({ groupId })) ?? {};
  return isBilledByMonth;
}

/** Teams in one record: it is written anew with each of them, and some groups have hundreds a week for years. */
const mostInRecord = 300;

/** Adds the team to the usage of its group and tells whether it is new there. */
async function countTeam({ _id: groupId, groupName }: Group, userId: string, team: Team): Promise<boolean> {
  const last = await Transactions.findOne({ groupId }, { sort: { created: -1 } });
  // A team is counted as it is made: no earlier record holds one that was made after the last had begun.
  const isLater = !!last && team.created > (last.created + 1) * 1000;
  const records = isLater ? [last] : await Transactions.find({ groupId });
  if (records.some(({ teams }) => teams?.some(({ teamId }) => teamId === team._id))) return false;
  const counted = { teamId: team._id, teamName: team.teamName, created: nowInSeconds() };
  if (last && (last.teams?.length ?? 0) < mostInRecord) {
    await Transactions.update(last._id, usage => {
      usage.teams = [...(usage.teams ?? []), counted];
      usage.teamCount = usage.teams.length;
      usage.amount += creditsOfTeam;
    });
    return true;
  }
  await inPartitionOf(userId, () =>
    Transactions.insert({
      userId,
      transactionType: 'usage',
      created: counted.created,
      amount: creditsOfTeam,
      groupId,
      groupName,
      teamCount: 1,
      teams: [counted],
    }),
  );
  return true;
}

removeTeamUsage.serve(async (call, transactionId, teamId) => {
  await requireRole(call, ['root'], 403, 'removeTeamUsage - Unauthorized');
  const userId = await Transactions.update(transactionId, usage => {
    const others = usage.teams?.filter(team => team.teamId !== teamId) ?? [];
    if (others.length === (usage.teams?.length ?? 0)) return undefined;
    Object.assign(usage, { teams: others, teamCount: others.length, amount: usage.amount - creditsOfTeam });
    return usage.userId;
  });
  refuseUnless(!!userId, 404, 'This team is not counted here');
  await changeCredits(userId, creditsOfTeam);
});

addRootCredits.serve(async (call, amount, userId) => {
  await requireRole(call, ['root'], 403, 'addRootCredits - Unauthorized');
  const account = await Users.findOne({ _id: userId, groupId: null });
  refuseUnless(!!account, 404, 'No user found for given ID');
  await recordDeposit(userId, { amount, status: 'FREE', totalCosts: 0 });
  await changeCredits(userId, amount);
  if (amount > 0) await makeKnown(account.group);
});

checkCreditExceeded.serve(async call => {
  const user = await call.user();
  if (!playsOnCredits(user)) return false;
  const coming = {
    user: user._id,
    groupGameDate: { gte: today() },
    groupIsTest: { not: true },
    archived: { not: true },
  };
  // Each page of the office asks this, and a whole group with its game is large.
  const groups = await Groups.find(coming, { fields: ['groupTeamCount', 'groupPlayerCount'] });
  const usage = { transactionType: 'usage', groupId: { in: groups.map(({ _id }) => _id) } } as const;
  const used = await Transactions.find(usage, { fields: ['groupId', 'teamCount'] });
  const paid = new Map<string | undefined, number>();
  for (const { groupId, teamCount = 0 } of used) paid.set(groupId, (paid.get(groupId) ?? 0) + teamCount);
  const toCome = groups.map(group => Math.max(0, plannedTeams(group) - (paid.get(group._id) ?? 0)));
  const needed = toCome.reduce((sum, teams) => sum + teams * creditsOfTeam, 0);
  return needed > (user.credits ?? 0) && needed;
});
