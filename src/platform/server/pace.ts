import { performance } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import { networkOf } from './guesses.ts';

/** So many milliseconds of the thread may be taken at once, then this share of it. */
interface Allowance {
  atOnce: number;
  share: number;
}

/** Many times what a phone in a game needs: below this, its account and network are not looked at. */
const forConnection: Allowance = { atOnce: 200, share: 0.01 };
/** For all beyond that on the lines of one account: a message to hundreds of teams, or an author's busy minute. */
const forAccount: Allowance = { atOnce: 2000, share: 0.05 };

/** What somebody has taken of the thread, and how long it takes until that no longer counts. */
class Balance {
  #evenAt = 0;

  take(taken: number, { share }: Allowance): void {
    this.#evenAt = Math.max(this.#evenAt, Date.now()) + taken / share;
  }

  /** Milliseconds until the allowance holds again. */
  rest({ atOnce, share }: Allowance): number {
    return Math.max(0, this.#evenAt - Date.now() - atOnce / share);
  }

  get isEven(): boolean {
    return this.#evenAt <= Date.now();
  }
}

const mostBalances = 1000;

/** Milliseconds. Who waits any longer for an answer takes the line for dead. */
export const longestRest = 10_000;

/**
 * Everything runs in one thread. Whoever keeps it busy for long rests for a multiple of that time, so that others are
 * answered as usual; as long as nobody else has work, there is no need to.
 */
export class Pace {
  #active = 0;
  #running = 0;
  #share = 0;
  #latest?: unknown;
  #latestChange = 0;
  /** Of accounts and groups; of networks for strangers, who may come on a new line each time. */
  readonly #balances = new Map<string, Balance>();
  readonly #turns = new Map<string, Promise<unknown>>();

  /** For one client's connection: measures each piece of its work and gives the milliseconds for which it has to rest. */
  meter(address: string): () => (userId: string | null) => number {
    const own = new Balance();
    return () => {
      const end = this.measure(own);
      return userId => {
        const taken = end();
        own.take(taken, forConnection);
        if (userId !== null && !own.rest(forConnection)) return 0;
        const who = userId ?? networkOf(address);
        this.charge(who, taken);
        return this.restOf(who);
      };
    };
  }

  /** Begins a piece of work. What it gives ends it and tells how many milliseconds of the thread it took. */
  measure(who: unknown): () => number {
    this.#advance();
    this.#running++;
    const before = this.#share;
    if (this.#latest !== who) this.#latestChange = Date.now();
    this.#latest = who;
    return () => {
      this.#advance();
      this.#running--;
      return this.#share - before;
    };
  }

  /** Does one thing after the other for each, with a rest between them where they take long. */
  async inTurn<T>(who: string, work: () => Promise<T>): Promise<T> {
    const before = this.#turns.get(who);
    const turn = (async () => {
      await before?.catch(() => {});
      await sleep(Math.min(this.restOf(who), longestRest));
      const end = this.measure(who);
      return work().finally(() => this.charge(who, end()));
    })();
    this.#turns.set(who, turn);
    try {
      return await turn;
    } finally {
      if (this.#turns.get(who) === turn) this.#turns.delete(who);
    }
  }

  charge(who: string, taken: number): void {
    const balance = this.#balances.get(who) ?? new Balance();
    balance.take(taken, forAccount);
    this.#balances.set(who, balance);
    if (this.#balances.size <= mostBalances) return;
    for (const [name, { isEven }] of this.#balances) if (isEven) this.#balances.delete(name);
  }

  restOf(who: string): number {
    const isAlone = Date.now() - this.#latestChange > 1000;
    return isAlone ? 0 : (this.#balances.get(who)?.rest(forAccount) ?? 0);
  }

  /** What runs side by side shares the time in which the thread was busy. */
  #advance(): void {
    const { active } = performance.eventLoopUtilization();
    if (this.#running) this.#share += (active - this.#active) / this.#running;
    this.#active = active;
  }
}
