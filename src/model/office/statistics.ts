import { collection } from '#platform/shared/collection.ts';
import type { PartitionedDocument } from '../partitions.ts';
import type { Group } from '../places/groups.ts';
import type { Device } from '../play/devices.ts';
import type { Team } from '../play/teams.ts';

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
  /** Its team's. */
  lastUpdated?: number;
};

/** A played group as statistics and invoices need it: written when it is archived, or for a month in progress. */
export interface GroupStatsSnapshot extends PartitionedDocument {
  group: Group;
  teams: PlayedTeam[];
  devices: PlayedDevice[];
  gameTypeId: string;
  billingTag?: string;
}

export const GroupStats = collection<GroupStatsSnapshot>('GroupStats', {
  partitioned: true,
  indexes: ['group._id', 'group.groupGameDate'],
  heavy: ['group.game.actions', 'group.game.events'],
});
