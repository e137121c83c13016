import { browserScanner } from './browser-scanner.ts';
import { retryPosition, watchPosition } from './position-watch.ts';
import type { Phone } from './types.ts';

const nothing = () => {};

export const openWindow = (address: string): void => void window.open(address, '_blank', 'noopener');

export function systemOf(agent: string, touchPoints: number): Phone['system'] {
  if (/Android/.test(agent)) return 'Android';
  // Tablets of Apple say that they are desktop computers, which have no touch screens.
  return /iPhone|iPad|iPod/.test(agent) || (/Macintosh/.test(agent) && touchPoints > 1) ? 'iOS' : 'other';
}

/** What a browser offers. The phone's own camera apps, its compass and its buttons belong to the app alone. */
export function browserPhone(): Phone {
  return {
    isApp: false,
    get system() {
      return systemOf(navigator.userAgent, navigator.maxTouchPoints);
    },
    ready: Promise.resolve(),
    scanner: browserScanner(),
    watchPosition,
    retryPosition,
    onResume: () => nothing,
    onBack: () => nothing,
    vibrate: nothing,
    keepAwake,
    openOutside: openWindow,
    openOver: openWindow,
    get share() {
      return 'share' in navigator ? (what: ShareData) => navigator.share(what) : undefined;
    },
  };
}

function keepAwake() {
  let isWanted = true;
  let held: WakeLockSentinel | undefined;
  // The browser lets go of the wake lock whenever the page is hidden.
  const hold = async () => {
    if (document.visibilityState !== 'visible') return;
    held = await navigator.wakeLock?.request('screen').catch(() => undefined);
    if (!isWanted) await held?.release();
  };
  void hold();
  document.addEventListener('visibilitychange', hold);
  return () => {
    isWanted = false;
    document.removeEventListener('visibilitychange', hold);
    void held?.release();
  };
}
