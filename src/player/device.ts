import { phone } from '#platform/client/phone/phone.ts';
import { deviceStorage } from '#platform/client/storage.ts';
import { randomId } from '#platform/shared/ids.ts';

const keptId = 'deviceId';
const keptName = 'playerName';

/**
 * The id by which teams know this phone; a browser has none until its player has joined a team. An app asks its phone:
 * what is kept may come from the backup of another one.
 */
export const ownDeviceId = (): string | undefined => phone.device?.id ?? deviceStorage.getItem(keptId) ?? undefined;

/** The name under which somebody played on this phone last. */
export const lastPlayerName = (): string => deviceStorage.getItem(keptName) ?? '';

/** The record by which a team knows this phone. The phone keeps its id, and the player's name for the next time. */
export function introduceDevice(playerName: string): { playerName: string; deviceName: string; deviceId: string } {
  // Browsers make no UUIDs on a page that didn't come by https.
  const deviceId = ownDeviceId() || (crypto.randomUUID?.() ?? randomId());
  deviceStorage.setItem(keptId, deviceId);
  deviceStorage.setItem(keptName, playerName);
  return { playerName, deviceName: phone.device?.model ?? 'browser', deviceId };
}
