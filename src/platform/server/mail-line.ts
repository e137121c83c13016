import { passed } from './steady-clock.ts';

/** Connections that are open at once when the mail server says nothing against it. */
const usual = 16;
/** Milliseconds without a refusal after which one more is tried. */
const quiet = 60_000;

interface Waiting {
  isUrgent: boolean;
  enter: () => void;
}

/** "Too many connections", as an answer to a new one. */
const isTooMany = (error: unknown) => {
  const { responseCode, command } = error as { responseCode?: number; command?: string };
  return responseCode === 421 && command === 'CONN';
};

/** Lets as many mails leave at once as the mail server takes; the others wait here, those first for which somebody waits. */
export class MailLine {
  readonly #waiting: Waiting[] = [];
  #open = 0;
  #most = usual;
  #since = passed();

  /** Sends when there is room. A mail that finds none at the mail server comes back into the line. */
  async send<T>(isUrgent: boolean, deliver: () => Promise<T>): Promise<T> {
    for (;;) {
      await this.#enter(isUrgent);
      try {
        return await deliver();
      } catch (error) {
        // With no other mail under way nothing would call this one: its job tries again later.
        if (!isTooMany(error) || this.#open === 1) throw error;
        this.#most = Math.min(this.#most, this.#open - 1);
        this.#since = passed();
      } finally {
        this.#open--;
        this.#callNext();
      }
    }
  }

  get #hasRoom(): boolean {
    const more = Math.floor((passed() - this.#since) / quiet);
    if (more) {
      this.#most = Math.min(this.#most + more, usual);
      this.#since += more * quiet;
    }
    return this.#open < this.#most;
  }

  #enter(isUrgent: boolean): Promise<void> | undefined {
    if (this.#hasRoom) {
      this.#open++;
      return undefined;
    }
    return new Promise(enter => {
      const behind = isUrgent ? this.#waiting.findIndex(other => !other.isUrgent) : -1;
      this.#waiting.splice(behind < 0 ? this.#waiting.length : behind, 0, { isUrgent, enter });
    });
  }

  #callNext(): void {
    while (this.#waiting.length && this.#hasRoom) {
      this.#open++;
      this.#waiting.shift()?.enter();
    }
  }
}
