/** Adds methods that the oldest browsers lack for which the client is built. New syntax is the build's affair. */
function add<T extends object>(owner: T, methods: Record<string, (this: never, ...values: never[]) => unknown>): void {
  for (const [name, value] of Object.entries(methods)) {
    // Looks along the prototype chain too, so a browser's own method stays. A property defined
    // this way isn't enumerable: `for…in` over an array doesn't come upon it.
    if (!(name in owner)) Object.defineProperty(owner, name, { value, configurable: true, writable: true });
  }
}

const changed = (items: unknown[], change: (copy: unknown[]) => void) => {
  const copy = [...items];
  change(copy);
  return copy;
};

add(Array.prototype, {
  toSorted(this: unknown[], compare?: (a: unknown, b: unknown) => number) {
    return changed(this, copy => copy.sort(compare));
  },
  toReversed(this: unknown[]) {
    return changed(this, copy => copy.reverse());
  },
  toSpliced(this: unknown[], ...how: [number, number, ...unknown[]]) {
    // Passes on just as many arguments as came: `splice(1)` removes all from 1 on, while
    // `splice(1, undefined)` would remove nothing.
    return changed(this, copy => copy.splice(...how));
  },
  with(this: unknown[], at: number, item: unknown) {
    return changed(this, copy => copy.splice(at, 1, item));
  },
});

add(String.prototype, {
  isWellFormed(this: string) {
    // With the `u` flag a proper pair is read as one character, so only a surrogate that stands
    // alone matches.
    return !/\p{Surrogate}/u.test(this);
  },
  toWellFormed(this: string) {
    return this.replace(/\p{Surrogate}/gu, '\uFFFD');
  },
});

add(URL, {
  canParse(address: string, base?: string) {
    try {
      return !!new URL(address, base);
    } catch {
      return false;
    }
  },
});
