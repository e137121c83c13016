import { serverNow } from '#platform/shared/clock.ts';
import { holdTeam, reachTeam } from '../access.ts';
import { findAllSupportDevices, getCurrentMain, logoutDevice, removeMain, switchMain } from './device-operations.ts';
import { type Device, type DeviceRecord, Devices } from './devices.ts';
import { comparedName, type Team, Teams } from './teams.ts';
import { Tracks } from './tracks.ts';

const either = ['group', 'gameleader'] as const;

/**
 * Makes a phone the main one of its team, or none. Both the team and the records of its phones tell which it is. The
 * caller holds the group's lock. Phones that come, leave or hand over are no play of their team.
 */
async function leadBy(teamId: string, main?: DeviceRecord): Promise<void> {
  const lead = (team: Team) => {
    const { deviceId, deviceName, playerName, deviceLanguage } = main ?? {};
    team.currentMain = main ? { deviceId, deviceName, playerName, deviceLanguage } : {};
  };
  await Teams.update(teamId, lead);
  await Devices.updateMany({ teamId }, device => {
    const isMain = device.deviceId === main?.deviceId;
    if (!!device.main !== isMain) device.main = isMain;
  });
}

/** Milliseconds without a position or any play after which a phone that leads may be lost. */
const silenceMs = 60_000;

/** Whether a player comes back with another phone: without the one that led, nobody in the team could play on. */
async function replacesMain({ _id, groupId, currentMain, lastUpdated }: Team, phone: DeviceRecord): Promise<boolean> {
  const [name, led] = [phone.playerName, currentMain?.playerName].map((name = '') => comparedName(name));
  if (!name || name !== led) return false;
  const tracks = await Tracks.find({ team: _id, groupId }, { fields: ['createdAt'] });
  const { created: joined = 0 } = (await Devices.findOne({ teamId: _id, main: true })) ?? {};
  const lastHeard = Math.max(lastUpdated, joined, ...tracks.map(({ createdAt }) => Number(createdAt)));
  return serverNow() - lastHeard >= silenceMs;
}

/**
 * Adds a phone to a team, at its head when it has no other there, or takes the place of that one. The caller holds the
 * group's lock.
 */
export async function joinTeam(team: Team, phone: DeviceRecord): Promise<void> {
  const { _id: teamId, groupId, currentMain } = team;
  const isAlone = !currentMain?.deviceId || currentMain.deviceId === phone.deviceId;
  const isInPlace = !isAlone && (await replacesMain(team, phone));
  const main = isAlone || isInPlace;
  if (isInPlace) {
    await Devices.update({ teamId, deviceId: currentMain.deviceId }, lost => {
      lost.leftAsMain = true;
    });
  }
  await Devices.insert({ ...phone, teamId, groupId, main, created: serverNow() });
  if (main) await leadBy(teamId, phone);
}

/** Where each phone of a group plays now: in the team that it joined last. */
async function phonesNow(groupId: string): Promise<Device[]> {
  const phones = await Devices.find({ groupId }, { sort: { created: 1 } });
  return [...new Map(phones.map(phone => [phone.deviceId, phone])).values()];
}

// A main phone that goes to another team leaves the lead of the one before to that team's next phone.
Devices.afterInsert(async joined => {
  for (const { deviceId, teamId, groupId } of joined) {
    const led = (await Devices.find({ groupId, deviceId, main: true })).filter(phone => phone.teamId !== teamId);
    const phones = led.length ? await phonesNow(groupId) : [];
    for (const left of led) {
      await Devices.update(left._id, phone => {
        phone.leftAsMain = true;
      });
      await leadBy(
        left.teamId,
        phones.find(phone => phone.teamId === left.teamId && !phone.loggedOut),
      );
    }
  }
});

findAllSupportDevices.serve(async (call, teamId, deviceId) => {
  const team = await reachTeam(call, teamId, ['group'], 403, 'findAllSupportDevices - Unauthorized');
  const devices = team ? (await phonesNow(team.groupId)).filter(device => device.teamId === teamId) : [];
  const isMain = devices.some(device => device.deviceId === deviceId && device.main);
  return isMain ? devices.filter(device => device.deviceId !== deviceId && !device.loggedOut) : [];
});

getCurrentMain.serve(async (call, teamId) => {
  await reachTeam(call, teamId, either, 403, 'getCurrentMain - Unauthorized');
  return (await Devices.findOne({ teamId, main: true }))?.deviceName ?? null;
});

logoutDevice.serve(async (call, teamId, deviceId) => {
  const team = await holdTeam(call, teamId, ['group'], 403, 'logoutDevice - Unauthorized');
  if (!team || !deviceId) return;
  await Devices.update({ teamId, deviceId }, device => {
    device.loggedOut = true;
    if (device.main) device.leftAsMain = true;
  });
  if (team.currentMain?.deviceId === deviceId) await leadBy(teamId);
});

switchMain.serve(async (call, teamId, knownId, { deviceId }) => {
  const team = await holdTeam(call, teamId, either, 403, 'switchMain - Unauthorized');
  const next: Device | undefined = await Devices.findOne({ teamId, deviceId });
  const before = team?.currentMain?.deviceId;
  if (next && (!before || before === knownId)) await leadBy(teamId, next);
});

removeMain.serve(async (call, teamId) => {
  const team = await holdTeam(call, teamId, either, 403, 'removeMain - Unauthorized');
  if (team?.currentMain?.deviceId) await leadBy(teamId);
});
