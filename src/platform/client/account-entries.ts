import { isRecord } from '#platform/shared/filters.ts';
import type { Store } from './storage.ts';

/** Under null stands what was set while nobody was signed in. */
type Owner = string | null;
export type Entries = Map<string, unknown>;

const place = 'login-state';
/**
 * Accounts whose entries this browser keeps: without an end, a phone that is lent to teams would keep them for years.
 */
const mostAccounts = 100;

/** What accounts keep in this browser, each its own: two tabs may have two logins. */
export class AccountEntries {
  /** Entries that a full or forbidden storage doesn't take stay with the page. */
  readonly #unstored = new Map<Owner, Entries>();

  constructor(readonly store: Store) {}

  of(owner: Owner): Entries {
    return this.#all().get(owner) ?? new Map();
  }

  set(owner: Owner, name: string, value: unknown): void {
    const all = this.#all();
    const entries: Entries = all.get(owner) ?? new Map();
    if (value === undefined) entries.delete(name);
    else entries.set(name, value);
    this.#keep(all.set(owner, entries), owner);
  }

  forget(...owners: readonly Owner[]): void {
    const all = this.#all();
    if (owners.map(owner => all.delete(owner)).some(Boolean)) this.#keep(all, ...owners);
  }

  /** Whoever signs in takes over the entries that were set while nobody was signed in. */
  claim(owner: string): void {
    const all = this.#all();
    const found = all.get(null);
    if (!found && [...all.keys()].at(-1) === owner) return;
    const entries = new Map([...(all.get(owner) ?? []), ...(found ?? [])]);
    all.delete(null);
    // The accounts that were here last stand at the end.
    all.delete(owner);
    all.set(owner, entries);
    for (const old of [...all.keys()].slice(0, -mostAccounts)) all.delete(old);
    this.#keep(all, null, owner);
  }

  #all(): Map<Owner, Entries> {
    const all = new Map<Owner, Entries>();
    const stored = this.store.get(place);
    for (const [key, kept] of Object.entries(isRecord(stored) ? stored : {})) {
      if (!isRecord(kept)) continue;
      const owner = typeof kept.userId === 'string' ? kept.userId : null;
      const ending = endingOf(owner);
      const name = key.endsWith(ending) ? key.slice(0, -ending.length) : key;
      all.set(owner, (all.get(owner) ?? new Map()).set(name, kept.value));
    }
    for (const [owner, entries] of this.#unstored) all.set(owner, new Map(entries));
    return all;
  }

  #keep(all: ReadonlyMap<Owner, Entries>, ...changed: readonly Owner[]): void {
    const entries = [...all].flatMap(([userId, own]) => Array.from(own, ([name, value]) => ({ name, value, userId })));
    // Pages of the version before know entries by their bare names alone: these hold the last account's.
    const last = new Map(entries.map(entry => [entry.name, entry]));
    const record = entries.map(entry => {
      const { name, value, userId } = entry;
      return [last.get(name) === entry ? name : name + endingOf(userId), { value, userId }];
    });
    if (this.store.set(place, record.length ? Object.fromEntries(record) : undefined)) this.#unstored.clear();
    else for (const owner of changed) this.#unstored.set(owner, all.get(owner) ?? new Map());
  }
}

const endingOf = (owner: Owner) => ` @${owner}`;
