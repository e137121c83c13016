/** Does one thing after the other under each name, whether those before it went well or not. */
export class Turns {
  readonly #last = new Map<string, Promise<unknown>>();

  async take<T>(name: string, work: () => Promise<T>): Promise<T> {
    const turn = Promise.resolve(this.#last.get(name)).then(work);
    const over = turn.catch(() => {});
    this.#last.set(name, over);
    try {
      return await turn;
    } finally {
      if (this.#last.get(name) === over) this.#last.delete(name);
    }
  }
}
