import { appPhone } from './app-phone.ts';
import { browserPhone } from './browser-phone.ts';
import type { Phone } from './types.ts';

export type { PendingResult, Phone, Position, Stop } from './types.ts';

/** The device on which this page runs. */
export const phone: Phone = 'cordova' in globalThis ? appPhone() : browserPhone();
