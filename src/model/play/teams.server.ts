import { randomInt } from 'node:crypto';
import { eachDay, madeByStrangers, oneCall, plannedByVisitors } from '#allowances.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { told } from '#core/i18n/refusals.ts';
import { pincodeValidator } from '#core/patterns.ts';
import { eachAlone } from '#platform/server/each-alone.ts';
import { limitGuesses, limitStrangers } from '#platform/server/guesses.ts';
import { repeatingJob } from '#platform/server/jobs.ts';
import { log } from '#platform/server/log.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { everyNight } from '#platform/server/rhythms.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { Failure } from '#platform/shared/failures.ts';
import type { Call } from '#platform/shared/operation.ts';
import { stage } from '#platform/shared/server-work.ts';
import { hasRole, Users } from '#platform/shared/users.ts';
import { actsFor, holdTeam, refuseUnless, requireGroup, teamOfGroup } from '../access.ts';
import { knowContracts, payerOf } from '../office/balance.server.ts';
import { countToday, usedToday } from '../office/daily-use.server.ts';
import { addUsageTransaction } from '../office/usage.ts';
import { customerOf } from '../partitions.ts';
import { activateGroup } from '../places/activation.server.ts';
import { daySeconds, today } from '../places/game-day.ts';
import { lockGroup } from '../places/group-lock.ts';
import { type Group, plannedTeams } from '../places/groups.ts';
import { appoint } from './appointments.ts';
import { joinTeam } from './devices.server.ts';
import { readLocked } from './happenings.server.ts';
import { createNewTeam, namesakeOf, refuseTeamFlood, welcomeTeam } from './team-creation.ts';
import { hasJoined, isUntouched, noteReturn } from './team-logins.server.ts';
import { noteTeamLogin } from './team-logins.ts';
import {
  createBatchTeams,
  refuseWrongAddress,
  setFieldForTeam,
  validateActiveTeam,
  validateTeamCode,
} from './team-operations.ts';
import { type Team, Teams } from './teams.ts';
import { findEntry } from './trigger-key.ts';

welcomeTeam.serve(async (group, teamId, playersDay) => {
  const team = await Teams.findOne(teamId);
  // The first phone that comes into a team made in advance begins the group's day, not its game leader.
  if (team && !team.awaitsPlayers) await beginGame(group, team, playersDay);
  await addUsageTransaction(group._id, teamId);
});

/**
 * Activates the group with its first team, and fires the game's login trigger, once. The team doesn't wait for what that
 * brings, nor is it lost when it fails.
 */
async function beginGame(group: Group, team: Team, playersDay?: string): Promise<void> {
  const { _id: teamId, groupId, eventSteps } = team;
  if (!group.activated) await activateGroup(group, playersDay);
  const login = group.game.events.find(({ eventType }) => eventType === 'login');
  if (!login || findEntry(eventSteps, { eventId: login._id })) return;
  const happening = { what: 'trigger fires', eventId: login._id } as const;
  await appoint(groupId, { job: `login-${teamId}`, at: serverNow(), teamId, happening });
}

/** A visitors' game is stored as planned for one team. */
const expectedTeams = (group: Group): number => (group.lobbyGroup ? plannedByVisitors : plannedTeams(group));

refuseTeamFlood.serve(async (group, address) => {
  limitStrangers(`team of ${group._id}`, address, madeByStrangers.teams(expectedTeams(group)));
  await countTeams('teams', group, 1);
});

/** Counts new teams for whoever pays for them. Players' teams and those made in advance don't use up each other's. */
async function countTeams(kind: 'teams' | 'teams in advance', group: Group, more: number): Promise<void> {
  const { _id: groupId } = group;
  const isPaid = !!(await payerOf(group));
  const customer = customerOf(group);
  if (!isPaid && (group.groupIsTest || !(await knowContracts(customer))(customer))) return;
  // Everybody who has a code of the group can make teams, from as many addresses as they like.
  const name = `${kind} of group ${groupId}`;
  const planned = eachDay.paidTeams(expectedTeams(group));
  const enough = (await usedToday(name)) + more <= planned;
  const most = enough ? planned : Math.max(planned, await teamsOfWeekBefore(groupId));
  if (isPaid) return void (await countToday(name, more, most, i18n.__('team_group_full_t', {}, 'en'), 304));
  // A month's bill can be corrected: no honest team is refused for what a stranger has made.
  const all = await countToday(name, more);
  if (all <= most || all - more > most) return;
  log('A group has far more teams than planned. All of them stand in the month’s bill', {
    groupId,
    groupName: group.groupName,
    customer,
    planned: expectedTeams(group),
  });
}

/** How many teams a group got in the week before: in a museum a game goes on for months, whatever was planned. */
export function teamsOfWeekBefore(groupId: string): Promise<number> {
  const end = today() * 1000;
  const start = end - 7 * daySeconds * 1000;
  // The column of the last change spares reading all teams of a game that goes on for years.
  return Teams.count({ groupId, lastUpdated: { gte: start }, created: { gte: start, lt: end } });
}

const unauthorized = [403, 'createBatchTeams - unauthorized'] as const;

/**
 * The group, for its owner, its own game leaders' account and accounts that its owner or the staff made. A group that the
 * staff made for a customer is that of all who lead there.
 */
async function requireOwnLeader(call: Call, groupId: string): Promise<Group> {
  const group = await requireGroup(call, groupId, ['gameleader'], ...unauthorized);
  const user = await call.user();
  const [maker, owner] = [await accountOf(user?.createdBy), await accountOf(group.user)];
  const isOwn = user?.groupId === groupId || user?._id === group.user;
  const isMadeForIt = !!maker && (maker._id === group.user || hasRole(maker, 'root') || hasRole(owner, 'root'));
  const [code, reason] = unauthorized;
  refuseUnless(isOwn || isMadeForIt, code, told('gameleader_settings_batch_team_error_account', {}, reason));
  refuseUnless(!!group.locked && !group.archived, ...unauthorized);
  return group;
}

const accountOf = async (userId: string | undefined) => (userId ? Users.findOne(userId) : undefined);

const randomPIN = () => String(randomInt(10_000)).padStart(4, '0');

createBatchTeams.serve(async (call, groupId, prefix, amount, teamPlayerCount, pin, isRandom, hasAccessCode) => {
  const isAsked = !!prefix && !!amount && amount > 0 && amount <= oneCall.teams && !!teamPlayerCount;
  refuseUnless(isAsked && (!!isRandom || pincodeValidator(pin)), ...unauthorized);
  const names = Array.from({ length: amount }, (_, i) => `${prefix}${i + 1}`);
  await stage(async () => {
    const group = await requireOwnLeader(call, groupId);
    const namesakes = await Promise.all(names.map(name => namesakeOf(groupId, name)));
    const isTaken = namesakes.some(team => team && names.includes(team.teamName));
    refuseUnless(!isTaken, 303, i18n.__('teams_name_taken_error', {}, 'en'));
    // A name that is another's but for its capitals ends the press there.
    const made = namesakes.findIndex(Boolean);
    await countTeams('teams in advance', group, made < 0 ? amount : made);
  });
  for (const teamName of names) {
    const teamPIN = isRandom ? randomPIN() : (pin ?? undefined);
    await stage(async () => {
      await lockGroup(groupId);
      const group = await requireOwnLeader(call, groupId);
      const attributes = { teamName, teamPlayerCount, teamPIN, hasAccessCode: hasAccessCode ?? false };
      await createNewTeam(group, attributes, group.groupLanguages[0] ?? 'en', { isBatch: true });
    });
  }
});

const wrongCode = new Failure(403, 'This is not the code of the team');

validateTeamCode.serve(async (call, groupId, teamId, code, phone, isPIN, language = phone?.deviceLanguage) => {
  await requireGroup(call, groupId, ['group'], 403, 'validateTeamPIN - unauthorized');
  // Teams that somebody makes up would fill the counts of wrong guesses, until those of real ones are forgotten.
  if (!code || !(await teamOfGroup(groupId, teamId))) return false;
  try {
    // A rival's guesses keep the team's second phone waiting, never out.
    const guess = { at: teamId, from: call.server?.address ?? '', waiting: call.server };
    await limitGuesses('team code', guess, async () => {
      const team = await teamOfGroup(groupId, teamId);
      if (!team || code !== (isPIN ? team.teamPIN : team.teamAccessCode)) throw wrongCode;
    });
  } catch (error) {
    if (error === wrongCode) return false;
    throw error;
  }
  const [group, joined] = await readLocked(groupId, teamId);
  const isFirst = joined !== undefined && (await isUntouched(joined));
  if (isFirst || joined?.awaitsPlayers) {
    const welcome = (team: Team) => {
      // Game leaders make teams without asking for their language: the first phone has one.
      if (isFirst && language) team.teamLanguage = language;
      if (isFirst) team.knowsPhones = !!call.server?.browser?.length;
      if (team.awaitsPlayers) team.awaitsPlayers = false;
    };
    await Teams.update(teamId, welcome);
  }
  if (group && joined?.awaitsPlayers) await beginGame(group, joined);
  await noteTeamLogin(teamId, call.server);
  const team = await Teams.findOne(teamId);
  if (phone && team && group?.groupMainMode) await joinTeam(team, phone);
  return true;
});

validateActiveTeam.serve(async (call, teamId, groupId) => {
  const group = await requireGroup(call, groupId, ['group'], 403, 'validateTeam - user not in role group');
  const team = await teamOfGroup(groupId, teamId);
  // A phone for which every tap is refused asks for the team's PIN again.
  const isOwn = !!team && !team.archived && (await actsFor(call, group, team));
  if (isOwn) await noteReturn(team, call.server);
  return isOwn;
});

setFieldForTeam.serve(async (call, teamId, field, value) => {
  const unauthorized = [403, 'setFieldForTeam - Unauthorized'] as const;
  const team = await holdTeam(call, teamId, ['group'], ...unauthorized);
  refuseUnless(!!team, 404, 'This team no longer exists');
  // The team's photos go to this address: another team of the group must not name it.
  refuseUnless(await hasJoined(teamId, call.server), ...unauthorized);
  if (field === 'email') refuseWrongAddress(value);
  if (team.fields?.[field]) return;
  const given = field === 'email' ? { email: value, hasEmail: true } : { phone: value, hasPhone: true };
  const note = (draft: Team) => {
    draft.fields = { ...draft.fields, ...given };
  };
  await Teams.update(teamId, note);
});

/** Gives teams that were stored earlier the name by which they are compared: each change does so. */
const nameStoredTeams = () =>
  eachAlone(oneByOne(Teams, { comparedName: null }, { fields: ['teamName'], limit: 100 }), ({ _id }) =>
    Teams.update(_id, () => {}),
  );

repeatingJob('names of stored teams', everyNight, nameStoredTeams, { outside: 'database' });
