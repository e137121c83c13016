import { autorun, runInAction } from 'mobx';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { intersectionObjects } from '#core/values.ts';
import { clientState } from '#platform/client/page.ts';
import { phone, type Stop } from '#platform/client/phone/phone.ts';
import { stateKey } from '#platform/client/state.ts';
import { playSound, prepareSound } from '#ui/notification-sound.ts';
import { thingsWaiting } from '#ui/things-waiting.ts';
import type { Console } from '../console.ts';

/**
 * Gives the console the most preferred language of its group, whatever else would choose one; without any, English. The
 * language from before comes back when the game leader leaves the group.
 */
export function speakGroupLanguage(console: Console): Stop {
  const before = i18n.getLanguage();
  const stop = autorun(() => {
    const { groupLanguages } = console.foundGroup ?? {};
    if (groupLanguages) i18n.setLanguage(intersectionObjects(globals.AVAILABLE_LANGUAGES, groupLanguages)[0]);
  });
  return () => {
    stop();
    i18n.setLanguage(before);
  };
}

/** The number of answers and messages that waited when it was last looked at. */
const gameleaderOpen = stateKey<number>('gameleaderOpen');

/**
 * Sounds, and shakes the phone, whenever more waits for the game leader than before. The window's title has the number:
 * on a desk the console often stands behind other windows.
 */
export function announceOpenActions(console: Console): Stop {
  prepareSound();
  const stop = autorun(() => {
    const { openActions } = console;
    runInAction(() => thingsWaiting.set(openActions));
    const known = clientState.get(gameleaderOpen);
    if (known !== undefined && known < openActions) {
      playSound();
      phone.vibrate(200);
    }
    clientState.set(gameleaderOpen, openActions);
  });
  return () => {
    stop();
    runInAction(() => thingsWaiting.set(0));
  };
}
