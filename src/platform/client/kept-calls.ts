import { clientState, pageClient } from './page.ts';
import { type StateKey, stateKey } from './state.ts';

/**
 * Calls that the server has not answered yet. They outlive the page: the next one makes them again, under the same ids,
 * so that each counts once.
 */
export class KeptCalls<Sent extends { readonly id: string }> {
  readonly #waiting: StateKey<readonly Sent[]>;
  /** The ids of the calls that this page is making. */
  readonly #underWay = new Set<string>();

  /** `deliver` makes the calls and tells what came of them. */
  constructor(
    name: string,
    readonly deliver: (sent: Sent) => Promise<void>,
  ) {
    this.#waiting = stateKey(name, { keep: 'login', initial: [] });
    // Another tab has added a call, or has its answer.
    globalThis.addEventListener?.('storage', () => clientState.follow(this.#waiting));
  }

  /** Observed. */
  get waiting(): readonly Sent[] {
    return clientState.get(this.#waiting);
  }

  /** Those of them that this page is making: what a closed tab has left waits for the next page. Observed. */
  get underWay(): readonly Sent[] {
    return this.waiting.filter(({ id }) => this.#underWay.has(id));
  }

  send(sent: Sent): void {
    clientState.follow(this.#waiting);
    clientState.set(this.#waiting, [...this.waiting, sent]);
    void this.#deliver(sent);
  }

  /** Makes the calls again that an earlier page has left. */
  resume(): void {
    for (const sent of this.waiting) if (!this.#underWay.has(sent.id)) void this.#deliver(sent);
  }

  async #deliver(sent: Sent): Promise<void> {
    const sender = pageClient().userId;
    this.#underWay.add(sent.id);
    await this.deliver(sent).finally(() => this.#underWay.delete(sent.id));
    // After a login that ended, a call waits for the next one. A sign-out has forgotten it.
    if (sender && !pageClient().userId) return;
    clientState.follow(this.#waiting);
    const others = this.waiting.filter(({ id }) => id !== sent.id);
    clientState.set(this.#waiting, others.length ? others : undefined);
  }
}
