import { i18n } from '#core/i18n/i18n.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { serverWork } from '#platform/shared/server-work.ts';
import { refuseUnless } from '../access.ts';
import { AccessCodes, freshAccessCode } from '../places/access-codes.ts';
import { gameOfTeam } from '../places/copy-model.ts';
import { type Group, isFull } from '../places/groups.ts';
import { type DeviceRecord, Devices } from './devices.ts';
import { comparedName, type Team, Teams } from './teams.ts';

/** What players or game leaders fill in for a new team. */
interface TeamAttributes
  extends Pick<Team, 'teamName' | 'teamPlayerCount' | 'teamPIN' | 'fields' | 'consentGiven' | 'knowsPhones'> {
  /** The phone that leads the team, where one does. */
  currentMain?: DeviceRecord;
  /** The team gets a code with which its players sign in. */
  hasAccessCode?: boolean;
}

interface Occasion {
  /** Made by a game leader, for a group in which players make no teams. */
  isBatch?: boolean;
  /** The day on the player's own clock. */
  playersDay?: string;
}

/** The team of the group that would be taken for one of this name. */
export async function namesakeOf(groupId: string, name: string): Promise<Pick<Team, '_id' | 'teamName'> | undefined> {
  const compared = comparedName(name);
  // Phones don't know the compared name, and some teams that were stored earlier lack it.
  const either = [{ comparedName: compared }, { comparedName: null }];
  const teams = await Teams.find({ groupId, or: either }, { fields: ['teamName'] });
  return teams.find(({ teamName }) => comparedName(teamName) === compared);
}

/** What a new team sets going: its group, the game's login trigger, and the bill. */
export const welcomeTeam = serverWork<[group: Group, teamId: string, playersDay?: string]>('welcomeTeam');

/** Refuses a new team when players behind one address have made far more than the group expects. */
export const refuseTeamFlood = serverWork<[group: Group, address: string]>('refuseTeamFlood');

/** Adds a team to the group, with its own copy of the game. The caller holds the group's lock and has read it since. */
export async function createNewTeam(
  group: Group,
  { hasAccessCode, ...attributes }: TeamAttributes,
  teamLanguage: string,
  { isBatch = false, playersDay }: Occasion = {},
): Promise<string> {
  const { _id: groupId, groupName } = group;
  const full = group.groupMakeTeamsMode === 'individual' ? 'team_group_full_i' : 'team_group_full_t';
  refuseUnless(!isFull(group, await Teams.count({ groupId })), 304, i18n.__(full, {}, 'en'));
  // Whoever waited for the lock while the group was archived would pay for a team that can't play.
  refuseUnless(!group.archived && (isBatch || !group.locked), 302, i18n.__('group_locked_error', {}, 'en'));
  refuseUnless(!(await namesakeOf(groupId, attributes.teamName)), 303, i18n.__('teams_name_taken_error', {}, 'en'));

  const teamAccessCode = hasAccessCode ? await freshAccessCode() : undefined;
  const now = serverNow();
  const teamId = await Teams.insert({
    ...attributes,
    teamName: attributes.teamName.trim(),
    teamAccessCode,
    teamLanguage,
    groupId,
    ...gameOfTeam(group),
    hasRandomLocations: group.hasRandomLocations,
    randomLoginEventsPlaced: !!group.randomLoginEventsPlaced,
    mainMode: group.groupMainMode,
    ...(isBatch && { awaitsPlayers: true }),
    created: now,
    lastUpdated: now,
  });
  if (teamAccessCode) await AccessCodes.insert({ accessCode: teamAccessCode, groupId, groupName, teamId });
  const { currentMain } = attributes;
  if (currentMain) await Devices.insert({ ...currentMain, teamId, groupId, main: true, created: now });
  await welcomeTeam(group, teamId, playersDay);
  return teamId;
}
