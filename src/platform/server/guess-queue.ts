import { setTimeout as sleep } from 'node:timers/promises';
import { Failure, type Wait } from '#platform/shared/failures.ts';
import { DatabaseAway } from './store/driver.ts';

export function tooManyAttempts(rest: number): Failure {
  const details: Wait = { secondsToWait: Math.ceil(rest / 1000) };
  return new Failure(429, 'Too many attempts. Please try again in a few minutes.', details);
}

/** A guess that waits while the server ends gets no answer: its phone comes back and asks again. */
export const serverEnds = () => new DatabaseAway(new Error('The server ends'));

interface QueuedGuess {
  /** Milliseconds until the guess may be looked at. */
  rest(): number;
  /** How much the phone has guessed before. */
  tried(): number;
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

/**
 * Guesses at one target, one after another. Phones that haven't guessed yet come first, and of them the latest: whoever
 * keeps many waiting doesn't keep newcomers out.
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
    const tried = this.#waiting.map(one => one.tried());
    for (const { fail } of this.#waiting.splice(tried.indexOf(Math.max(...tried)), 1)) fail(tooManyAttempts(60_000));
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

  #next(): Waiter | undefined {
    const ready = this.#waiting.filter(one => one.rest() <= 0).map(one => ({ one, tried: one.tried() }));
    const least = Math.min(...ready.map(({ tried }) => tried));
    return ready.findLast(({ tried }) => tried === least)?.one;
  }
}
