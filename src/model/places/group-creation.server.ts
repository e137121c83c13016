import { told } from '#core/i18n/refusals.ts';
import { matchesPattern } from '#core/patterns.ts';
import { randomCode } from '#core/texts.ts';
import { digestOf } from '#platform/server/accounts/logins.ts';
import { userNamed } from '#platform/server/accounts/names.ts';
import { createAccount } from '#platform/server/accounts/records.ts';
import { inPartition, outsidePartitions, transaction } from '#platform/server/partitions-and-locks.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { newId } from '#platform/shared/running.ts';
import { stage } from '#platform/shared/server-work.ts';
import { type User, Users } from '#platform/shared/users.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { knowContracts } from '../office/balance.server.ts';
import { type PrepaidTransaction, PrepaidTransactions } from '../office/billing.ts';
import { tagsOf, tagToStore } from '../office/billing-tags.ts';
import { whoUses } from '../office/daily-use.server.ts';
import { countForAuthors } from '../office/daily-use.ts';
import { refuseForeignIcon } from '../office/icon-operations.ts';
import { customerOf, TrovelRoot } from '../partitions.ts';
import { AccessCodes, freshAccessCode } from './access-codes.ts';
import { gameOfGroup, hasRandomLocations } from './copy-model.ts';
import { firstOpenDay, readGameDay, today } from './game-day.ts';
import { addGroup, addGroupsBatch, EmailNotification, giveIcon } from './group-operations.ts';
import { type GroupRequest, plainSettings, validityOf } from './group-request.ts';
import { type Group, Groups, lacksEmail } from './groups.ts';
import { Games, type Location } from './locations.ts';

async function refuseTakenName(groupName: string): Promise<void> {
  refuseUnless(!(await Groups.findOne({ groupName })), 302, told('groups_name_taken_error'));
}

function gameDayOf({ groupGameDate }: GroupRequest): number {
  const day = readGameDay(groupGameDate);
  const refused = 'Unauthorized action - Cannot create a group with';
  refuseUnless(day !== undefined, 302, `${refused} an invalid game date`);
  refuseUnless(day >= firstOpenDay(), 302, told('groups_date_past_error', {}, `${refused} a game date in the past`));
  return day;
}

function languagesOf({ groupLanguages = [] }: GroupRequest): string[] {
  refuseUnless(groupLanguages.length > 0, 422, 'You must provide a Languages Array');
  return groupLanguages;
}

function refuseOtherLanguages(languages: readonly string[], { gameLanguages }: Location): void {
  const others = languages.filter(language => !gameLanguages.includes(language));
  refuseUnless(
    !others.length,
    422,
    `You have provided a language that is not available for this location [${others.join(',')}]`,
  );
}

async function locationOf({ gameId = '' }: GroupRequest): Promise<Location> {
  const location = await Games.findOne(gameId);
  refuseUnless(!!location, 422, 'Invalid location ID');
  return location;
}

/** The partition of the customer whose the Location is: where the staff have made it, its owner's is another one. */
async function partitionOfOwned(location: Location): Promise<string> {
  const owner = await Users.findOne(location.user);
  // A keeper has the Location until the customer has an admin again.
  refuseUnless(!!owner && !owner.isKeeper, 422, 'The owner of this location no longer exists');
  return customerOf(location);
}

type Made = Omit<Group, '_id' | 'groupGameCode' | 'created' | 'lastUpdated'>;

/**
 * Stores a group with the login of its players: both belong to the customer whose Location it is, whoever makes them.
 * Its name is their user name, which another customer's group may have already.
 */
const storeGroup = (partition: string, made: Made): Promise<{ groupId: string; loginId: string }> =>
  inPartition(partition, async () => {
    // Nobody could register any more with an address that has become the name of somebody's group.
    const isAddress = matchesPattern('email', made.groupName) && (await whoUses(partition)).isStranger;
    const isTaken = isAddress || !!(await outsidePartitions(() => userNamed(made.groupName)));
    refuseUnless(!isTaken, 302, told('groups_name_taken_error', {}, 'Username already exists'));
    const groupId = newId(Groups.name);
    const loginId = await createAccount(
      {
        username: made.groupName,
        groupId,
        roles: [{ role: 'group' }],
        ...(partition !== TrovelRoot && { _groupId: [partition, TrovelRoot] }),
      },
      { code: made.groupAccessCode },
    );
    const now = serverNow();
    await Groups.insert({
      ...made,
      _id: groupId,
      // Forms leave a zero where they have no number.
      groupTeamCount: made.groupTeamCount || undefined,
      groupPlayerCount: made.groupPlayerCount || undefined,
      groupGameCode: made.groupAccessCode,
      created: now,
      lastUpdated: now,
    });
    return { groupId, loginId };
  });

async function addPrepaidTransaction(
  paid: Omit<PrepaidTransaction, '_id' | 'created'> & { partition: string },
  isTest: boolean,
) {
  const isBilledByMonth = !isTest && (await knowContracts(paid.partition))(paid.partition);
  await PrepaidTransactions.insert({ ...paid, isBilledByMonth, created: new Date(serverNow()) });
}

/** Makes a group with its login, codes and tokens, all or nothing, and gives its id. */
export const createGroup = (creator: User, request: GroupRequest): Promise<string> =>
  transaction(async () => {
    const groupName = request.groupName?.trim() ?? '';
    refuseUnless(groupName !== '', 422, 'Name of your Group cannot be empty');
    refuseUnless(
      groupName.length <= 50,
      422,
      'Name of your Group must contain a minimum of 1 and a maximum of 50 characters.',
    );
    await refuseTakenName(groupName);
    const groupGameDate = gameDayOf(request);
    const groupLanguages = languagesOf(request);
    const location = await locationOf(request);
    refuseOtherLanguages(groupLanguages, location);
    const [userCount, ...others] = [request.groupTeamCount, request.groupPlayerCount].flatMap(count => count || []);
    refuseUnless(
      userCount !== undefined,
      422,
      'You must provide either the number of Teams (teamCount) or Players (playerCount)',
    );
    refuseUnless(
      [userCount, ...others].every(count => count >= 1),
      422,
      'The number of Teams / Players has to be a minimum of 1.',
    );
    const groupValidity = validityOf(request);
    const isPrepaid = request.groupPaymentMethod === 'prepaid';
    refuseUnless(isPrepaid || !request.groupPaymentMethod, 422, 'Invalid value for Payment Method.');
    refuseUnless(
      !isPrepaid || !!request.enforceTeamCount,
      422,
      "Prepayment of Groups is only supported when using 'enforceTeamCount'",
    );
    const partition = await partitionOfOwned(location);
    const isCovered = creator.group === TrovelRoot || creator.group === partition;
    refuseUnless(isCovered, 403, 'Unauthorized to add Group (partitioning)');

    await countForAuthors('games', creator, 1);

    const settings = plainSettings(request);
    const { groupFields = [], groupIconId, groupIsReview } = settings;
    const groupIsTest = !!request.groupIsTest || !!groupIsReview;
    const needsEmail = lacksEmail({ groupFields }, location.genericProperties);
    const groupAccessCode = await freshAccessCode();
    const groupHostCode = await freshAccessCode();
    const tag = await tagToStore(request.groupBillingTag, { customer: partition, inherited: tagsOf(location) });
    const { groupId } = await storeGroup(partition, {
      ...settings,
      groupName,
      groupGameDate,
      groupLanguages,
      ...(needsEmail && { groupFields: [...groupFields, 'email'] }),
      ...(groupValidity && { groupValidity }),
      ...(isPrepaid && { groupPaymentMethod: 'prepaid' }),
      ...(tag && { groupBillingTag: tag }),
      groupIsTest,
      game: gameOfGroup(location, request),
      hasRandomLocations: hasRandomLocations(location),
      groupAccessCode,
      groupHostCode,
      logToken: digestOf(randomCode(12)),
      publicToken: digestOf(randomCode(12)),
      ...(request.bokunBookingId && { bokunBookingId: request.bokunBookingId }),
      createdBy: request.source ?? 'admin',
      user: creator._id,
    });

    await giveIcon(groupIconId, groupId);
    await AccessCodes.insert({ accessCode: groupAccessCode, groupId, groupName });
    await AccessCodes.insert({ accessCode: groupHostCode, groupId, groupName, isHost: true });
    if (isPrepaid) await addPrepaidTransaction({ groupId, groupName, userCount, partition }, groupIsTest);
    if (groupGameDate === today() && !request.groupIsTest) await EmailNotification({ groupName, ...settings });
    return groupId;
  });

const makers = ['root', 'admin', 'api'] as const;

addGroup.serve(async (call, request) => {
  const creator = await requireRole(call, makers, 403, 'addGroup - Unauthorized');
  await refuseForeignIcon(request.groupIconId);
  return createGroup(creator, request);
});

addGroupsBatch.serve(async (call, request, count, startAt) => {
  const creator = await requireRole(call, makers, 403, 'addGroup - Unauthorized');
  refuseUnless(count <= 100, 302, 'Max Batch Groups count is 100');
  await refuseForeignIcon(request.groupIconId);
  const names = Array.from(
    { length: Math.max(0, count) },
    (_, i) => `${request.groupName ?? ''}_B_${(startAt ?? 1) + i}`,
  );
  const isTaken = await stage(async () => !!(await Groups.findOne({ groupName: { in: names } })));
  refuseUnless(
    !isTaken,
    302,
    told(
      'admin_rollout_group_batch_taken',
      {},
      'One of the GroupNames is already taken - try another prefix or starting index',
    ),
  );
  const groupIds: string[] = [];
  const failures: unknown[] = [];
  let tagged = request;
  for (const groupName of names) {
    try {
      const groupId = await createGroup(creator, { ...tagged, groupName });
      groupIds.push(groupId);
      // The first group has made a tag of a new name, which all others get.
      const { groupBillingTag } = (groupIds.length === 1 && (await Groups.findOne(groupId))) || tagged;
      tagged = { ...request, groupBillingTag };
    } catch (failure) {
      // A group that is refused doesn't keep the others from being made.
      failures.push(failure);
    }
  }
  if (failures.length) throw failures[0];
  return groupIds;
});

/** Makes a group for visitors who open a game by themselves, and gives the id of its login. */
export const addLobbyGroup = (request: GroupRequest): Promise<string> =>
  transaction(async () => {
    const location = await locationOf(request);
    refuseUnless(!!location.lobbySupport, 403, 'addLobbyGroup - Unauthorized');
    const { groupName = '' } = request;
    refuseUnless(groupName !== '', 422, 'Name of your Group cannot be empty');
    await refuseTakenName(groupName);
    const groupGameDate = gameDayOf(request);
    const groupLanguages = languagesOf(request);
    refuseOtherLanguages(groupLanguages, location);
    const settings = plainSettings(request);
    refuseUnless(
      !!settings.groupTeamCount || !!settings.groupPlayerCount,
      422,
      'You must provide the either number of Teams (teamCount) or Players (playerCount)',
    );
    const { loginId } = await storeGroup(await partitionOfOwned(location), {
      ...settings,
      groupName,
      groupGameDate,
      groupLanguages,
      ...(request.groupIsTest && { groupIsTest: true }),
      game: gameOfGroup(location),
      groupAccessCode: randomCode(6),
      lobbyGroup: true,
    });
    await EmailNotification({ groupName, ...settings, lobbyGroup: true });
    return loginId;
  });
