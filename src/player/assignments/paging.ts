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
  const { currentPage, lastReached } = kept.assignment === assignment ? kept : first;
  const turnTo = (page: number) => {
    if (page < 0 || page >= pages) return;
    setKept({ assignment, currentPage: page, lastReached: lastReached || page === pages - 1 });
  };
  const previousPage = () => turnTo(currentPage - 1);
  const phoneGoesBack = useEffectEvent(previousPage);
  useEffect(() => {
    return phone.onBack(() => phoneGoesBack());
  }, []);
  return { currentPage, pages, lastReached, previousPage, nextPage: () => turnTo(currentPage + 1) };
}
