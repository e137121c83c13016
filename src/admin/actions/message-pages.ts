import type { Page } from '#model/content/actions.ts';
import { usualSound } from '#model/content/media.ts';
import { highestNumber } from '#model/content/page-numbers.ts';

/** The pages of a message in the order of reading, and which of them is edited: -1 while there is none. */
export interface EditedPages {
  pages: readonly Page[];
  current: number;
}

const newPage = (last: number): Page => ({
  page: last + 1,
  title: {},
  message: {},
  linkUrl: {},
  linkText: {},
  soundConfig: usualSound,
});

export const firstPage = newPage(0);

/** Adds a page and goes there. It gets a number after the last that was used: somebody may write on a page that has gone. */
export function withNewPage({ pages, current }: EditedPages, place: 'after' | 'end', lastUsed = 0): EditedPages {
  const at = place === 'after' ? Math.min(current + 1, pages.length) : pages.length;
  return { pages: pages.toSpliced(at, 0, newPage(Math.max(lastUsed, highestNumber(pages)))), current: at };
}

/** Takes the edited page out. The next one moves up, or the last one shows. */
export const withoutPage = ({ pages, current }: EditedPages): EditedPages => ({
  pages: pages.toSpliced(current, 1),
  current: Math.min(current, pages.length - 2),
});
