import type { Phone, Stop } from './types.ts';

/** The code of a refused position, `PERMISSION_DENIED`, which the app's own errors don't name. */
const refusal = 1;

/** Begins each watch anew that a refusal has ended: browsers don't, once the position is allowed. */
const refused = new Set<() => void>();

function beginAgain(): void {
  const beginnings = [...refused];
  refused.clear();
  for (const begin of beginnings) begin();
}

let frame: HTMLIFrameElement | undefined;

const geolocation = (): Geolocation => frame?.contentWindow?.navigator.geolocation ?? navigator.geolocation;

export function retryPosition(): void {
  if (!refused.size) return;
  // WebKit asks for the position once in the life of a page, whatever is allowed later: a frame has a life of its own.
  // In the app a plugin gives the position, and frames lack it.
  if (!('cordova' in globalThis)) {
    frame?.remove();
    frame = document.createElement('iframe');
    frame.hidden = true;
    document.body.append(frame);
  }
  beginAgain();
}

let isListening = false;

/** People allow the position in the browser's bar, or in the settings of their phone. */
async function retryWhenAllowed(): Promise<void> {
  if (isListening) return;
  isListening = true;
  let permission: PermissionStatus | undefined;
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState !== 'visible') return;
    // A person who has refused isn't asked anew whenever the phone is unlocked.
    if (permission?.state === 'granted') retryPosition();
    else beginAgain();
  });
  try {
    permission = await navigator.permissions.query({ name: 'geolocation' });
    permission.addEventListener('change', retryPosition);
  } catch (error) {
    console.info('This browser doesn’t tell when the position is allowed.', error);
  }
}

export const watchPosition: Phone['watchPosition'] = (found, failed, timeout): Stop => {
  let stop: Stop;
  const begin = () => {
    const source = geolocation();
    const fail = ({ code }: GeolocationPositionError) => {
      if (code === refusal) {
        stop();
        refused.add(begin);
        void retryWhenAllowed();
      }
      failed(code === refusal);
    };
    const watch = source.watchPosition(found, fail, { enableHighAccuracy: true, timeout });
    stop = () => source.clearWatch(watch);
  };
  begin();
  return () => {
    refused.delete(begin);
    stop();
  };
};
