const underWay = new Set<Promise<unknown>>();

/** Whether a new page would lose what goes on in this one. */
export const isPageHeld = (): boolean => underWay.size > 0;

function ask(leaving: BeforeUnloadEvent): void {
  leaving.preventDefault();
  // Browsers before 2024 go by this alone.
  leaving.returnValue = true;
}

/**
 * Holds the page for work that would be lost with it: it doesn't load itself anew meanwhile, and browsers ask whoever
 * leaves it.
 */
export async function holdPage<T>(work: Promise<T>): Promise<T> {
  underWay.add(work);
  globalThis.addEventListener?.('beforeunload', ask);
  try {
    return await work;
  } finally {
    underWay.delete(work);
    if (!underWay.size) globalThis.removeEventListener?.('beforeunload', ask);
  }
}
