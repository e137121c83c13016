import { log } from '../log.ts';
import { passed } from '../steady-clock.ts';
import { DatabaseAway } from './driver.ts';

/**
 * Codes of a server that stops, starts, only reads, has no space or no place left, or gave up on a transaction, and of a
 * line that broke.
 */
const awayCodes = /^(08|57P0[1-3]|53[13]00|25006|25P03|E(?!RR_))/;

/** Milliseconds without a failure after which the database counts as back: half away, it still answers at times. */
const quietMs = 5000;

/**
 * Watches what a database answers: tells one that is away from one that refuses, and writes one line when it goes and one
 * when it is back.
 */
export function presence(): <T>(answer: Promise<T>) => Promise<T> {
  let lastAway: number | undefined;
  return async answer => {
    try {
      const result = await answer;
      if (lastAway !== undefined && passed() > lastAway + quietMs) {
        lastAway = undefined;
        log('The database works again');
      }
      return result;
    } catch (error) {
      const { code = '', severity, message } = error as { code?: string; severity?: string; message: string };
      // A fatal error ends a connection, or keeps one from beginning, whatever was asked on it.
      const isAway = awayCodes.test(code) || severity === 'FATAL' || (!code && /connection|timeout/i.test(message));
      const away = error instanceof DatabaseAway ? error : isAway && new DatabaseAway(error);
      if (!away) throw error;
      if (lastAway === undefined) log(away.message);
      lastAway = passed();
      throw away;
    }
  };
}
