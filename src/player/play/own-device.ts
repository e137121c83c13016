import type { Group } from '#model/places/groups.ts';
import { type Device, Devices } from '#model/play/devices.ts';
import type { Team } from '#model/play/teams.ts';
import { ownDeviceId } from '../device.ts';
import { olderThemeOf } from '../game-theme.ts';

/** This phone's record in its team, where one phone leads and the others follow. In the older interface all lead. */
export const ownDevice = (group: Group | undefined, team: Team | undefined): Device | undefined =>
  group?.groupMainMode && team && !olderThemeOf(group)
    ? Devices.live.findOne({ teamId: team._id, deviceId: ownDeviceId() })
    : undefined;
