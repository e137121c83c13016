/** Listeners to one thing that happens. One that fails doesn't keep the others from hearing of it. */
export class Listeners<Args extends unknown[] = []> {
  readonly #all = new Set<{ listener: (...args: Args) => unknown }>();

  get size(): number {
    return this.#all.size;
  }

  /** Gives the function that ends the listening. */
  add(listener: (...args: Args) => unknown): () => void {
    const entry = { listener };
    this.#all.add(entry);
    return () => this.#all.delete(entry);
  }

  clear(): void {
    this.#all.clear();
  }

  tell(...args: Args): void {
    for (const { listener } of [...this.#all]) {
      try {
        listener(...args);
      } catch (error) {
        console.error(error);
      }
    }
  }
}
