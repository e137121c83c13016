import { setTimeout as sleep } from 'node:timers/promises';
import { Failure, type Wait } from '#platform/shared/failures.ts';
import { passed } from './steady-clock.ts';
import { DatabaseAway } from './store/driver.ts';

export function tooManyAttempts(rest: number): Failure {
  const details: Wait = { secondsToWait: Math.ceil(rest / 1000) };
  return new Failure(429, 'Too many attempts. Please try again in a few minutes.', details);
}

/** A guess that waits while the server ends gets no answer: its phone comes back and asks again. */
export const serverEnds = () => new DatabaseAway(new Error('The server ends'));

type Tried = readonly [ofNetwork: number, ofPhone: number];

interface QueuedGuess {
  /** Milliseconds until the guess may be looked at. */
  rest(now?: number): number;
  /** How much its network has guessed at this target before, and how much the phone anywhere. */
  tried(now: number): Tried;
  idle(turn: Promise<void>): Promise<void>;
}

interface Waiter extends QueuedGuess {
  begin(): void;
  fail(error: Error): void;
  over: Promise<void>;
}

/** Guesses that wait at one target: more are somebody's flood. */
const mostWaiting = 1000;
const longestNap = 200;

/** The guesses in the order in which their turns come, by one moment for all: phones of a network have its tries in common. */
const inTurn = (waiting: readonly Waiter[], now = passed()): Waiter[] =>
  waiting
    .map(one => ({ one, tried: one.tried(now) }))
    .reverse()
    .sort(
      ({ tried: [network, phone] }, { tried: [otherNetwork, otherPhone] }) =>
        network - otherNetwork || phone - otherPhone,
    )
    .map(({ one }) => one);

/**
 * Guesses at one target, one after another. First comes whose network has guessed least there, since a phone can sign in
 * anew; of its phones the one that has guessed least, and then the latest: whoever keeps many waiting keeps no newcomers out.
 */
export class GuessQueue {
  #waiting: Waiter[] = [];
  #isServing = false;

  constructor(readonly ended: () => void) {}

  async take<T>(guess: QueuedGuess, work: () => Promise<T>): Promise<T> {
    let end = () => {};
    const over = new Promise<void>(resolve => {
      end = resolve;
    });
    const begun = new Promise<void>((begin, fail) => {
      this.#waiting.push({ ...guess, begin, fail, over });
      if (this.#waiting.length > mostWaiting) this.#refuseLast();
      if (!this.#isServing) void this.#serve();
    });
    await guess.idle(begun);
    return work().finally(end);
  }

  close(): void {
    for (const { fail } of this.#waiting.splice(0)) fail(serverEnds());
  }

  /** Refuses the guess whose turn is furthest away: one of the flood, not of a phone that has just come. */
  #refuseLast(): void {
    const last = inTurn(this.#waiting).at(-1);
    this.#waiting = this.#waiting.filter(one => one !== last);
    last?.fail(tooManyAttempts(60_000));
  }

  async #serve(): Promise<void> {
    this.#isServing = true;
    while (this.#waiting.length) {
      const next = this.#next();
      if (next) {
        this.#waiting = this.#waiting.filter(one => one !== next);
        next.begin();
        await next.over;
      } else {
        const rest = Math.min(...this.#waiting.map(one => one.rest()));
        await sleep(Math.min(rest, longestNap), undefined, { ref: false });
      }
    }
    this.#isServing = false;
    this.ended();
  }

  #next(now = passed()): Waiter | undefined {
    const free = this.#waiting.filter(one => one.rest(now) <= 0);
    return inTurn(free, now)[0];
  }
}
