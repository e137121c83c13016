/** The sound of whatever is new. The page has one alone: a touch on any screen is enough for all that follow. */
let sound: HTMLAudioElement | undefined;

/** Makes the sound ready. An iPhone plays it by itself later on only when it was loaded at a touch. */
export function prepareSound(): void {
  if (sound) return;
  const prepared = new Audio('/sounds/notification.mp3');
  window.addEventListener('click', () => prepared.load(), { once: true });
  sound = prepared;
}

/** Plays the sound. Browsers stay silent until somebody has touched the page. */
export const playSound = (): void => void sound?.play().catch(() => {});
