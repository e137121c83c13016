import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';

/** What a phone tells of itself when it joins a team. */
export interface DeviceRecord {
  deviceId: string;
  /** The model, or "browser". */
  deviceName?: string;
  playerName?: string;
  deviceLanguage?: string;
}

/** A phone of a team: one record for each team that it joined. */
export interface Device extends Document, DeviceRecord {
  teamId: string;
  groupId: string;
  main?: boolean;
  loggedOut?: boolean;
  /** The phone led the team until it logged out or went to another one, so it is no support device of this one. */
  leftAsMain?: boolean;
  created: number;
}

export const Devices = collection<Device>('Devices', {
  indexes: ['teamId', 'groupId'],
  unique: ['deviceId,teamId'],
});
