import type { Page } from '#model/content/actions.ts';
import { usualSound } from '#model/content/media.ts';

/** The pages of a message in the order of reading, and which of them is edited: -1 while there is none. */
export interface EditedPages {
  pages: readonly Page[];
  current: number;
}

const highest = (pages: readonly Page[]): number => Math.max(0, ...pages.map(({ page = 0 }) => page));

const newPage = (pages: readonly Page[]): Page => ({
  page: highest(pages) + 1,
  title: {},
  message: {},
  linkUrl: {},
  linkText: {},
  soundConfig: usualSound,
});

export const firstPage = newPage([]);

/** Adds a page and goes there. */
export function withNewPage({ pages, current }: EditedPages, place: 'after' | 'end'): EditedPages {
  const at = place === 'after' ? Math.min(current + 1, pages.length) : pages.length;
  return { pages: pages.toSpliced(at, 0, newPage(pages)), current: at };
}

/** Takes the edited page out. The next one moves up, or the last one shows. */
export const withoutPage = ({ pages, current }: EditedPages): EditedPages => ({
  pages: pages.toSpliced(current, 1),
  current: Math.min(current, pages.length - 2),
});

/** Pages with a number that tells each from the others: older messages count some of them twice. */
export function numbered(pages: readonly Page[]): Page[] {
  const taken = new Set<number>();
  let last = highest(pages);
  return pages.map(one => {
    const page = one.page === undefined || taken.has(one.page) ? ++last : one.page;
    taken.add(page);
    return { ...one, page };
  });
}
