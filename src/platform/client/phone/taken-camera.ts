import type { Stop } from './types.ts';

/** Opens a camera anew that a phone call has taken, once the page shows. Gives the function that ends that. */
export function openAfterCall(track: MediaStreamTrack | undefined, open: () => Promise<unknown>): Stop {
  let isOpening = false;
  const look = async () => {
    if (isOpening || document.visibilityState !== 'visible' || track?.readyState !== 'ended') return;
    isOpening = true;
    // The call may still go on: the page shows again after it.
    await open().catch(error => console.warn(error));
    isOpening = false;
  };
  track?.addEventListener('ended', look);
  document.addEventListener('visibilitychange', look);
  return () => {
    track?.removeEventListener('ended', look);
    document.removeEventListener('visibilitychange', look);
  };
}
