import { observable, runInAction } from 'mobx';
import { Listeners } from './listeners.ts';

const secondsBetweenTries = [1, 2, 4, 8];

/** A part of the application that can't be loaded, for whoever shows that. */
export class PartMissing extends Error {}

/** Tells of each failure of a part that somebody waits for, but for the first: the line may have broken for a moment. */
export const failedAgain = new Listeners<[failure: unknown]>();

/** Parts that somebody waits for and that have failed for a quarter of a minute. */
const late = observable.set<object>([], { deep: false });

export const isAnyPartLate = (): boolean => late.size > 0;

interface PatientLoad {
  /** Whether somebody waits for it now, in place of loading it ahead. */
  isWanted?(): boolean;
  /** Fails after a quarter of a minute; without this it goes on trying. */
  givesUp?: boolean;
}

/** Loads a part of the application, and tries again when the connection fails for a moment. */
export async function loadPatiently<T>(
  load: () => Promise<T>,
  { isWanted = () => true, givesUp = false }: PatientLoad = {},
): Promise<T> {
  const part = {};
  try {
    for (let tries = 0; ; tries++) {
      try {
        return await load();
      } catch (error) {
        console.warn(error);
        if (tries > 0 && isWanted()) failedAgain.tell(error);
        const isLate = tries >= secondsBetweenTries.length;
        if (isLate && givesUp) throw new PartMissing('A part of the application can’t be loaded.', { cause: error });
        if (isLate && isWanted()) runInAction(() => late.add(part));
      }
      const seconds = secondsBetweenTries[tries] ?? secondsBetweenTries.at(-1) ?? 0;
      await new Promise(resolve => setTimeout(resolve, seconds * 1000));
    }
  } finally {
    runInAction(() => late.delete(part));
  }
}
