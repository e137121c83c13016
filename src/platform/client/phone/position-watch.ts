import type { Phone, Stop } from './types.ts';

/** `PERMISSION_DENIED`, which the app's own errors don't name. */
const refusal = 1;

/** What begins each watch anew that a refusal has ended: browsers don't, once the position is allowed. */
const refused = new Set<() => void>();

export function retryPosition(): void {
  const beginnings = [...refused];
  refused.clear();
  for (const begin of beginnings) begin();
}

let isListening = false;

/** People allow it in the browser's bar, or in the settings of their phone. */
function retryWhenAllowed(): void {
  if (isListening) return;
  isListening = true;
  document.addEventListener('visibilitychange', () => document.visibilityState === 'visible' && retryPosition());
  navigator.permissions
    ?.query({ name: 'geolocation' })
    .then(permission => permission.addEventListener('change', retryPosition))
    .catch(error => console.info('This browser doesn’t tell when the position is allowed.', error));
}

export const watchPosition: Phone['watchPosition'] = (found, failed, timeout): Stop => {
  let watch: number;
  const begin = () => {
    const fail = ({ code }: GeolocationPositionError) => {
      if (code === refusal) {
        navigator.geolocation.clearWatch(watch);
        refused.add(begin);
        retryWhenAllowed();
      }
      failed();
    };
    watch = navigator.geolocation.watchPosition(found, fail, { enableHighAccuracy: true, timeout });
  };
  begin();
  return () => {
    refused.delete(begin);
    navigator.geolocation.clearWatch(watch);
  };
};
