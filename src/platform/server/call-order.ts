import { oneConnection } from '#allowances.ts';

/** The order in which the requests of one client are carried out. */
export class CallOrder {
  #calls: Promise<unknown> = Promise.resolve();
  #toDo = 0;
  #identified: Promise<unknown> = Promise.resolve();
  #isGivenUp = false;
  #goOn = () => {};

  constructor(
    /** Reads no more from the client until the function that it gives is called. */
    readonly stopReading: () => () => void,
    readonly failed: (error: unknown) => void,
  ) {}

  /** Ends when all that came by now is done. */
  get done(): Promise<unknown> {
    return this.#calls;
  }

  /** Runs work one after another, in the order in which it came. */
  next(work: () => unknown): Promise<unknown> {
    if (++this.#toDo === oneConnection.toDo) this.#goOn = this.stopReading();
    this.#calls = this.#calls
      .then(() => (this.#isGivenUp ? undefined : work()))
      .catch(error => this.failed(error))
      .finally(() => {
        if (--this.#toDo !== oneConnection.toDo / 2) return;
        this.#goOn();
        this.#goOn = () => {};
      });
    return this.#calls;
  }

  /** Like `next`, for work after which another user may be signed in. */
  identify(work: () => unknown): void {
    this.#identified = this.next(work);
  }

  /** Runs work once the user is known: subscriptions wait for a login that is on its way, but never for a slow call. */
  whenKnown(work: () => unknown): Promise<unknown> {
    this.#identified = this.#identified.then(work).catch(error => this.failed(error));
    return this.#identified;
  }

  /** A request got no answer: it comes again on another line, and what follows it comes after it. */
  giveUp(): void {
    this.#isGivenUp = true;
  }
}
