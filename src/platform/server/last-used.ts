/**
 * Values by key, of which those that were used last are kept: together they weigh at most twice `half`, and a little
 * more when one weighs much. A map from which the oldest are taken one by one gets slow, because it first passes all
 * that have gone. So there are two here, and the older one goes whole.
 */
export class LastUsed<T> {
  #newer = new Map<string, T>();
  #older = new Map<string, T>();
  #weight = 0;
  /** What values of the newer map share, and is counted already. */
  #counted = new WeakSet<object>();

  constructor(
    readonly half: number,
    readonly weigh: (value: T) => number = () => 1,
    /** Weighs what a value may share with others, as far as it isn't `counted`, and adds it there. */
    readonly weighShared: (value: T, counted: WeakSet<object>) => number = () => 0,
  ) {}

  get(key: string): T | undefined {
    const newer = this.#newer.get(key);
    if (newer !== undefined) return newer;
    const older = this.#older.get(key);
    if (older !== undefined) this.set(key, older);
    return older;
  }

  set(key: string, value: T): void {
    const present = this.#newer.get(key);
    this.#newer.set(key, value);
    this.#weight += this.weigh(value) - (present === undefined ? 0 : this.weigh(present));
    this.#weight += this.weighShared(value, this.#counted);
    if (this.#weight <= this.half) return;
    this.#older = this.#newer;
    this.#newer = new Map();
    this.#counted = new WeakSet();
    this.#weight = 0;
  }

  delete(key: string): void {
    const newer = this.#newer.get(key);
    if (newer !== undefined) this.#weight -= this.weigh(newer);
    this.#newer.delete(key);
    this.#older.delete(key);
  }
}
