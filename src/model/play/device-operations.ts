import { z } from 'zod';
import { isLanguageCode } from '#core/languages.ts';
import { id, orNothing, text } from '#platform/shared/arguments.ts';
import { answers, operation, serverOperation } from '#platform/shared/operation.ts';
import { requireRole } from '../access.ts';
import { type Device, Devices } from './devices.ts';

/** The name that a phone gives itself: its own id, or one that its browser keeps. */
const deviceId = text(1, 200);
export const languageCode = text(2, 10).refine(isLanguageCode, 'is no language');

export const deviceRecord = z.object({
  deviceId,
  deviceName: text(0, 200).optional(),
  playerName: text(0, 200).optional(),
  deviceLanguage: languageCode.optional(),
});

/** The other phones of the team, when its main device asks. */
export const findAllSupportDevices = serverOperation(
  'findAllSupportDevices',
  [id, orNothing(deviceId)],
  answers<Device[]>(),
);

export const getCurrentMain = serverOperation('getCurrentMain', [id], answers<string | null>());

export const logoutDevice = serverOperation('logoutDevice', [id, orNothing(deviceId)], answers<void>());

/** Hands the lead to another phone, unless somebody else did since the caller last looked. */
export const switchMain = serverOperation(
  'switchMain',
  [id, orNothing(deviceId), z.object({ deviceId })],
  answers<void>(),
);

export const removeMain = serverOperation('removeMain', [id], answers<void>());

export const setDeviceLanguage = operation(
  'setDeviceLanguage',
  [deviceId, languageCode],
  async (call, named, deviceLanguage) => {
    const { groupId = '' } = await requireRole(call, ['group'], 403, 'validateTeamPIN - unauthorized');
    // The phone may have played in other teams before.
    const [device] = await Devices.find({ groupId, deviceId: named }, { sort: { created: -1 }, limit: 1 });
    if (device) {
      await Devices.update(device._id, draft => {
        draft.deviceLanguage = deviceLanguage;
      });
    }
    return deviceLanguage;
  },
);
