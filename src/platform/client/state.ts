import { type IObservableValue, observable, runInAction } from 'mobx';
import { isSame } from '#platform/shared/changes.ts';
import { isRecord } from '#platform/shared/filters.ts';
import { write } from '#platform/shared/wire.ts';
import type { Store } from './storage.ts';

/** How long a value lives: with the page; with the login, across reloads; on the device, whoever is signed in. */
export type Lifetime = 'memory' | 'login' | 'device';

export interface StateKey<T> {
  readonly name: string;
  readonly keep: Lifetime;
  readonly initial: T;
}

interface Kept {
  value: unknown;
  /** Who was signed in when it was set. */
  userId: string | null;
}

/** Files and other objects of the browser are equal to themselves alone. */
const isData = (value: unknown): boolean => {
  if (typeof value !== 'object' || value === null || value instanceof Date) return true;
  if (Array.isArray(value)) return value.every(isData);
  return Object.getPrototypeOf(value) === Object.prototype && Object.values(value).every(isData);
};

const lifetimes = new Map<string, Lifetime>();
const keptForLogin = 'login-state';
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
  readonly #login: Map<string, Kept>;
  /** A full or forbidden storage doesn't know what this tab has. */
  #isStored = true;

  constructor(
    readonly store: Store,
    readonly userId: () => string | null,
  ) {
    this.#login = this.#stored();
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
    if (value === undefined) this.#login.delete(key.name);
    else this.#login.set(key.name, { value, userId: this.userId() });
    this.#keepLogin([key.name]);
  }

  /** Takes over what another tab has made of a value that lives with the login. */
  follow(key: StateKey<unknown>): void {
    if (key.keep !== 'login' || !this.#isStored) return;
    const kept = this.#stored().get(key.name);
    const isOwn = kept?.userId === this.userId();
    const value = isOwn ? kept?.value : undefined;
    // What is stored has lost its undefined fields, and an unchanged value stays the very same.
    if (write(this.#box(key).get()) === write(value)) return;
    if (kept && isOwn) this.#login.set(key.name, kept);
    else this.#login.delete(key.name);
    runInAction(() => this.#box(key).set(value));
  }

  /** Somebody signed in: what belonged to another user goes. What was set while nobody was signed in stays. */
  signedIn(userId: string): void {
    this.#forget(kept => kept.userId !== null && kept.userId !== userId);
  }

  signedOut(): void {
    this.#forget(() => true);
    this.store.set(keptForLogin, undefined);
  }

  #forget(isOver: (kept: Kept) => boolean): void {
    const names = [...this.#login].filter(([, kept]) => isOver(kept)).map(([name]) => name);
    if (!names.length) return;
    runInAction(() => {
      for (const name of names) {
        this.#login.delete(name);
        this.#values.get(name)?.set(undefined);
      }
    });
    this.#keepLogin(names);
  }

  #stored(): Map<string, Kept> {
    const stored = this.store.get(keptForLogin);
    const entries = isRecord(stored) ? Object.entries(stored).filter(([, kept]) => isRecord(kept)) : [];
    return new Map(entries as [string, Kept][]);
  }

  /** Changes these names alone: other tabs have theirs in the same place. */
  #keepLogin(names: readonly string[]): void {
    const all = this.#stored();
    for (const name of names) {
      const kept = this.#login.get(name);
      if (kept) all.set(name, kept);
      else all.delete(name);
    }
    this.#isStored = this.store.set(keptForLogin, all.size ? Object.fromEntries(all) : undefined);
  }

  #box({ name, keep }: StateKey<unknown>): IObservableValue<unknown> {
    let box = this.#values.get(name);
    if (!box) {
      const kept = {
        memory: () => undefined,
        login: () => this.#login.get(name)?.value,
        device: () => this.store.get(keptOnDevice(name)),
      };
      box = observable.box(kept[keep](), { deep: false });
      this.#values.set(name, box);
    }
    return box;
  }
}
