import { uptime } from 'node:os';
import { serveTime } from '#platform/shared/clock.ts';
import { log } from './log.ts';
import type { Driver } from './store/driver.ts';

/** Milliseconds: a clock that differs by less from the database's follows it at once. */
const tolerance = 2000;
/**
 * Milliseconds for which another time has to last until it is believed; less where it differs by less, or comes soon
 * after the start.
 */
const longestTrial = 10 * 60_000;
const askEvery = 5000;

let asleep = 0;
/** Milliseconds that pass evenly, whatever clocks are set to: for what waits or counts in this process alone. */
export const passed = (): number => performance.now() + asleep;
const startedAt = uptime() * 1000 - passed();

/**
 * The counter of this process stands still while the machine sleeps; that of the machine is no good for milliseconds.
 */
function countSleep(): void {
  const missed = uptime() * 1000 - startedAt - passed();
  if (missed > tolerance) asleep += missed;
}

/**
 * Goes by the database's clock, so that all servers have one time, but doesn't jump with it: what is set wrong and soon
 * set right again moves no timer. A time that lasts wins in the end. Small corrections make it wait, never go back.
 */
export class SteadyClock {
  #ahead: number;
  #latest = 0;
  #since: number;
  #doubt?: { by: number; since: number };

  constructor(
    time: number,
    readonly passed: () => number,
  ) {
    this.#since = passed();
    this.#ahead = time - this.#since;
  }

  now(): number {
    this.#latest = Math.max(this.#latest, this.passed() + this.#ahead);
    return this.#latest;
  }

  /** The other clock said this after the question had left, and before now. True when this one was set anew by that. */
  hear(time: number, askedAt: number): boolean {
    const now = this.passed();
    // An answer that took this long says little about the present.
    if (now - askedAt > tolerance) return false;
    const ahead = Math.min(Math.max(this.#ahead, time - now), time - askedAt);
    const by = ahead - this.#ahead;
    if (Math.abs(by) < tolerance) {
      this.#ahead = ahead;
      this.#doubt = undefined;
      return false;
    }
    const seconds = Math.round(by / 1000);
    if (!this.#doubt || Math.abs(this.#doubt.by - by) > tolerance) {
      this.#doubt = { by, since: now };
      log('The clock was set; games follow it when that lasts', { seconds });
    }
    const { since } = this.#doubt;
    if (now - since < Math.min(Math.abs(by), since - this.#since, longestTrial)) return false;
    log('Games follow the clock that was set', { seconds });
    this.#ahead = ahead;
    this.#latest = 0;
    this.#since = since;
    this.#doubt = undefined;
    return true;
  }
}

/** Gives this process the time of a steady clock. `set` runs whenever the clock was set anew. */
export async function keepTime(driver: Driver, set: () => void): Promise<void> {
  const ask = async () => {
    const [row] = await driver.query('SELECT (extract(epoch FROM clock_timestamp()) * 1000)::bigint AS now');
    return row?.now as number;
  };
  const clock = new SteadyClock(await ask(), passed);
  serveTime(() => clock.now());
  const follow = async () => {
    countSleep();
    const askedAt = passed();
    if (clock.hear(await ask(), askedAt)) set();
  };
  // While the database is away, time goes on by itself.
  setInterval(() => follow().catch(() => {}), askEvery).unref();
}
