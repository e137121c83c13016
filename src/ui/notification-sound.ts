/** The sound of whatever is new. The page has one alone: a touch on any screen is enough for all that follow. */
let sound: HTMLAudioElement | undefined;

/** Makes the sound ready. An iPhone plays it by itself later on only when it was loaded at a touch. */
export function prepareSound(): void {
  if (sound) return;
  const prepared = new Audio('/sounds/notification.mp3');
  const load = () => prepared.load();
  const loadAtTouch = () => window.addEventListener('click', load, { once: true });
  loadAtTouch();
  // A sound that no connection brought stays silent for good, unless it is loaded anew.
  prepared.addEventListener('error', loadAtTouch);
  sound = prepared;
}

/** Plays the sound. Browsers stay silent until somebody has touched the page. */
export const playSound = (): void => void sound?.play().catch(() => {});
