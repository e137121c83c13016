import type { Page } from './actions.ts';

export const highestNumber = (pages: readonly Page[]): number => Math.max(0, ...pages.map(({ page = 0 }) => page));

/** Pages with a number that tells each from the others: older messages count some of them twice. */
export function numbered(pages: readonly Page[]): (Page & { page: number })[] {
  const taken = new Set<number>();
  let last = highestNumber(pages);
  return pages.map(one => {
    const page = one.page === undefined || taken.has(one.page) ? ++last : one.page;
    taken.add(page);
    return { ...one, page };
  });
}

/** Where the page with a number stands by now; -1 once it has gone. */
export const placeOfPage = (pages: readonly Page[], number: number | null | undefined): number =>
  numbered(pages).findIndex(({ page }) => page === number);
