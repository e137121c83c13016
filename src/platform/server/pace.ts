import { networkOf } from './guesses.ts';

/**
 * What costs much time is done for one network now and then, however many lines it opens: each piece keeps the next one
 * waiting for a multiple of what it takes.
 */
export class Pace {
  readonly #restsUntil = new Map<string, number>();

  /** How many milliseconds the network has to wait after a piece that asks for this rest. */
  rest(address: string, milliseconds: number): number {
    const now = Date.now();
    const network = networkOf(address);
    for (const [known, until] of this.#restsUntil) if (until <= now) this.#restsUntil.delete(known);
    const until = Math.max(now, this.#restsUntil.get(network) ?? 0) + milliseconds;
    this.#restsUntil.set(network, until);
    return until - now;
  }
}
