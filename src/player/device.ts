import { phone } from '#platform/client/phone/phone.ts';

/** The id by which teams know this phone; a browser has none until its player has joined a team. */
export const ownDeviceId = (): string | undefined => phone.device?.id ?? localStorage.getItem('deviceId') ?? undefined;
