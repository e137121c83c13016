import { type IObservableValue, observable, runInAction } from 'mobx';
import { isSame } from '#platform/shared/changes.ts';
import { write } from '#platform/shared/wire.ts';
import { AccountEntries, type Entries } from './account-entries.ts';
import type { Store } from './storage.ts';

/**
 * How long a value lives: with the page; with the account that is signed in, across reloads and until it signs out; on the
 * device, whoever is signed in.
 */
export type Lifetime = 'memory' | 'login' | 'device';

export interface StateKey<T> {
  readonly name: string;
  readonly keep: Lifetime;
  readonly initial: T;
}

/** Files and other objects of the browser are equal to themselves alone. */
const isData = (value: unknown): boolean => {
  if (typeof value !== 'object' || value === null || value instanceof Date) return true;
  if (Array.isArray(value)) return value.every(isData);
  return Object.getPrototypeOf(value) === Object.prototype && Object.values(value).every(isData);
};

const lifetimes = new Map<string, Lifetime>();
/** Marks the account whose login has ended without a sign-out. */
const endedLogin = 'ended-login';
const keptOnDevice = (name: string) => `device-state.${name}`;

/** Declares a piece of client state. Names may be made as they are needed, one for each team for example. */
export function stateKey<T>(name: string, options: { keep?: Lifetime; initial: T }): StateKey<T>;
export function stateKey<T>(name: string, options?: { keep?: Lifetime }): StateKey<T | undefined>;
export function stateKey<T>(name: string, { keep = 'memory', initial }: { keep?: Lifetime; initial?: T } = {}) {
  const known = lifetimes.get(name);
  if (known && known !== keep) throw new Error(`The state ${name} can't be kept both for ${known} and ${keep}.`);
  lifetimes.set(name, keep);
  return { name, keep, initial };
}

/** Observable values under names. To change a value, set a new one: an equal one re-renders nothing. */
export class ClientState {
  readonly #values = new Map<string, IObservableValue<unknown>>();
  readonly #entries: AccountEntries;
  /** The account whose entries show: the one that is signed in, or was until the login ended. */
  #account: string | null;
  /** The entries as this tab knows them. */
  #shown: Entries;

  constructor(
    readonly store: Store,
    readonly userId: () => string | null,
  ) {
    this.#entries = new AccountEntries(store);
    const ended = store.get(endedLogin);
    this.#account = typeof ended === 'string' ? ended : null;
    this.#shown = this.#stored(null);
  }

  get<T>(key: StateKey<T>): T {
    const value = this.#box(key).get();
    return (value === undefined ? key.initial : value) as T;
  }

  /** Nothing (undefined) brings the initial value back. */
  set<T>(key: StateKey<T>, value: T | undefined): void {
    const box = this.#box(key);
    if (isData(value) && isData(box.get()) && isSame(box.get(), value)) return;
    runInAction(() => box.set(value));
    if (key.keep === 'device') this.store.set(keptOnDevice(key.name), value);
    if (key.keep !== 'login') return;
    this.#shown.set(key.name, value);
    this.#entries.set(this.userId(), key.name, value);
  }

  /** Takes over the value that another tab has given to a key that lives with the login. */
  follow(key: StateKey<unknown>): void {
    if (key.keep !== 'login') return;
    const value = this.#stored(this.userId()).get(key.name);
    // A stored value has lost its undefined fields, and an unchanged one stays the very same.
    if (write(this.#box(key).get()) === write(value)) return;
    this.#shown.set(key.name, value);
    runInAction(() => this.#box(key).set(value));
  }

  /**
   * Whether the browser keeps a value for a key that lives with the login. Of two tabs that write at one moment, one can
   * leave out what the other has just set.
   */
  isKept(key: StateKey<unknown>): boolean {
    return this.#stored(this.userId()).has(key.name);
  }

  /** Somebody signed in: each account has its own entries, and takes over what was set while nobody was signed in. */
  signedIn(userId: string): void {
    const own = userId === this.#account ? [...this.#shown].filter(([, value]) => value !== undefined) : [];
    this.#account = userId;
    this.store.set(endedLogin, undefined);
    this.#entries.claim(userId);
    this.#show(new Map([...this.#entries.of(userId), ...own]));
  }

  /** The login ended without its account's doing: the entries are there at the next one, and show until then. */
  loginEnded(): void {
    this.store.set(endedLogin, this.#account ?? undefined);
  }

  /**
   * The account's entries end with its sign-out. Other accounts, whose pages may stand in the next tab, keep theirs.
   */
  signedOut(): void {
    const userId = this.userId();
    this.#entries.forget(userId, userId ?? this.#account);
    if (!userId) this.store.set(endedLogin, undefined);
    this.#account = null;
    this.#show(new Map());
  }

  #show(entries: Entries): void {
    this.#shown = entries;
    runInAction(() => {
      for (const [name, box] of this.#values) if (lifetimes.get(name) === 'login') box.set(entries.get(name));
    });
  }

  #stored(userId: string | null): Entries {
    const own = this.#entries.of(userId);
    return userId ? own : new Map([...this.#entries.of(this.#account), ...own]);
  }

  #box({ name, keep }: StateKey<unknown>): IObservableValue<unknown> {
    let box = this.#values.get(name);
    if (!box) {
      const kept = {
        memory: () => undefined,
        login: () => this.#shown.get(name),
        device: () => this.store.get(keptOnDevice(name)),
      };
      box = observable.box(kept[keep](), { deep: false });
      this.#values.set(name, box);
    }
    return box;
  }
}
