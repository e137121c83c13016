import { billedPhones } from '#allowances.ts';
import type { Fresh } from '#platform/shared/documents.ts';
import type { Group } from '../places/groups.ts';
import type { Device } from '../play/devices.ts';
import type { Team } from '../play/teams.ts';
import type { Month } from './months.ts';
import type { GroupStatsSnapshot, PlayedDevice, PlayedTeam } from './statistics.ts';

const playedTeam = (team: Team): PlayedTeam => ({
  ...team,
  events: null,
  eventSteps: null,
  reviewSteps: null,
  // The record of a team's main phone holds the name of its owner.
  ...(team.currentMain && { currentMain: {} }),
});

type Tagged = Pick<Group, 'groupBillingTag'> & { game: Pick<Group['game'], 'gameBillingTag' | 'genericProperties'> };

/** The billing tag that counts for a group: its own, else that of its Location or game type. */
export const tagOfGroup = ({ groupBillingTag, game }: Tagged): string | undefined =>
  groupBillingTag || game.gameBillingTag || game.genericProperties?.gameTypeBillingTag || undefined;

/** The phones beside the main ones, the first of each team: nobody runs up a bill by joining with made-up ones. */
function supportPhones(devices: readonly Device[]): Device[] {
  const ofTeam = new Map<string, number>();
  return [...devices]
    .sort((a, b) => a.created - b.created)
    .filter(({ main, leftAsMain, teamId }) => {
      if (main || leftAsMain) return false;
      const count = (ofTeam.get(teamId) ?? 0) + 1;
      ofTeam.set(teamId, count);
      return count <= billedPhones;
    });
}

/** What statistics and invoices count of a group, without what only play needs or what names the owners of phones. */
export function snapshotOf(
  group: Group,
  teams: readonly Team[],
  devices: readonly Device[],
): Fresh<GroupStatsSnapshot> {
  const lastPlay = new Map(teams.map(({ _id, lastUpdated }) => [_id, lastUpdated]));
  const playedDevice = (device: Device): PlayedDevice => ({
    ...device,
    playerName: null,
    deviceId: null,
    deviceName: null,
    // A group without teams was never in use.
    lastUpdated: lastPlay.get(device.teamId) ?? device.created,
  });
  const billingTag = tagOfGroup(group);
  return {
    group,
    teams: teams.map(playedTeam),
    devices: supportPhones(devices).map(playedDevice),
    gameTypeId: group.game.gameTypeId,
    ...(billingTag && { billingTag }),
  };
}

/** The last second of a month: the statistics find a month's snapshot by it. */
const lastSecondOf = ({ end }: Month): number => end / 1000 - 1;

/** Whether a team counts in a month. A team that was never used after its creation doesn't. */
export const isPlayedIn = ({ start, end }: Month, { created, lastUpdated }: Team): boolean =>
  created !== lastUpdated && [created, lastUpdated].some(time => time >= start && time < end);

/** The snapshot for one month of a group that is played for longer: it holds that month's teams alone. */
export const monthSnapshotOf = (
  month: Month,
  group: Group,
  teams: readonly Team[],
  devices: readonly Device[],
): Fresh<GroupStatsSnapshot> => ({
  ...snapshotOf({ ...group, groupGameDate: lastSecondOf(month) }, teams, devices),
  gameDay: group.groupGameDate,
  teams: teams.filter(team => isPlayedIn(month, team)).map(playedTeam),
});
