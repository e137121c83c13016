import { collection } from '#platform/shared/collection.ts';
import type { Filter } from '#platform/shared/documents.ts';
import type { PartitionedDocument } from '../partitions.ts';
import type { Group } from '../places/groups.ts';
import type { Device } from '../play/devices.ts';
import type { Team } from '../play/teams.ts';
import type { Month } from './months.ts';

/** A team without what only play needs. */
export type PlayedTeam = Omit<Team, 'events' | 'eventSteps' | 'reviewSteps'> & {
  events: null;
  eventSteps: null;
  reviewSteps: null;
};

/** A support device without what names its owner. */
export type PlayedDevice = Omit<Device, 'playerName' | 'deviceId' | 'deviceName'> & {
  playerName: null;
  deviceId: null;
  deviceName: null;
  /** When the team of the device last played. */
  lastUpdated?: number;
};

/** A played group as statistics and invoices need it: written when it is archived, or for a month in progress. */
export interface GroupStatsSnapshot extends PartitionedDocument {
  group: Group;
  /** The group's own game day, where the one in `group` only says for which month this was written. */
  gameDay?: number;
  teams: PlayedTeam[];
  devices: PlayedDevice[];
  gameTypeId: string;
  billingTag?: string;
}

export const GroupStats = collection<GroupStatsSnapshot>('GroupStats', {
  partitioned: true,
  indexes: ['group._id', 'group.groupGameDate'],
  heavy: ['group.game.actions', 'group.game.events'],
  inParts: ['teams', 'devices'],
});

/** The snapshots of a month. Game days are days of the calendar: wherever they are read, they belong to the same month. */
export const ofMonth = ({ start, end }: Month): Filter<GroupStatsSnapshot> => ({
  'group.groupGameDate': { gte: start / 1000, lt: end / 1000 },
});
