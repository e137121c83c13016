import { useEffect, useEffectEvent, useState } from 'react';
import { phone } from '#platform/client/phone/phone.ts';

export interface Paging {
  /** The number of the page, from 0. */
  currentPage: number;
  pages: number;
  /** The last page has been shown. */
  lastReached: boolean;
  previousPage(): void;
  nextPage(): void;
}

/** Leads through the pages of a message. Each assignment begins on its first one. */
export function usePaging(assignment: string, pages: number): Paging {
  const first = { assignment, currentPage: 0, lastReached: false };
  const [kept, setKept] = useState(first);
  const { currentPage: turnedTo, lastReached: hasSeenAll } = kept.assignment === assignment ? kept : first;
  // Its author may take pages out while a team reads.
  const last = Math.max(pages - 1, 0);
  const currentPage = Math.min(turnedTo, last);
  const lastReached = hasSeenAll || currentPage === last;
  const turnTo = (page: number) => {
    if (page < 0 || page > last) return;
    setKept({ assignment, currentPage: page, lastReached: lastReached || page === last });
  };
  const previousPage = () => turnTo(currentPage - 1);
  const phoneGoesBack = useEffectEvent(previousPage);
  useEffect(() => {
    return phone.onBack(() => phoneGoesBack());
  }, []);
  return { currentPage, pages, lastReached, previousPage, nextPage: () => turnTo(currentPage + 1) };
}
