import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';

/** Whether this page can't get the position or the camera, whatever its reader allows. */
export const lacksSensors = (): boolean => globalThis.isSecureContext === false;

/** Why there is no position or no camera: browsers keep both from pages that came without https. */
export const sensorTrouble = (otherwise: TextKey): string =>
  i18n.__(lacksSensors() ? 'player_insecure_address' : otherwise);
