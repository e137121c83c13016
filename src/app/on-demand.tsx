import { type ComponentType, type ReactNode, use } from 'react';
import { loadPatiently } from '#ui/load-patiently.ts';

type Loaded = ComponentType<{ children: ReactNode }>;

/** React asks once more for what has failed before it shows the failure; whoever tries again later gets a new try. */
const failureLasts = 1000;

/** A part of the application with a file of its own, which loads when it first shows, or when it is prepared. */
export class OnDemand {
  loaded: Loaded | undefined;
  #loading: Promise<Loaded> | undefined;

  constructor(readonly load: () => Promise<Loaded>) {}

  prepare(): Promise<Loaded> {
    this.#loading ??= this.#begin();
    return this.#loading;
  }

  async #begin(): Promise<Loaded> {
    try {
      this.loaded = await loadPatiently(this.load);
      return this.loaded;
    } catch (error) {
      setTimeout(() => {
        this.#loading = undefined;
      }, failureLasts);
      throw error;
    }
  }
}

/** Shows a part; one that is here already without a blink. */
export function Shown({ part, children }: { part: OnDemand; children?: ReactNode }) {
  const Component = part.loaded ?? use(part.prepare());
  return <Component>{children}</Component>;
}
