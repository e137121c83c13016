import { type MouseEvent, useLayoutEffect, useRef } from 'react';

/** The element that scrolls around another one. */
export function scrollerOf(element: Element): HTMLElement {
  for (let around = element.parentElement; around; around = around.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(around).overflowY)) return around;
  }
  return document.documentElement;
}

/**
 * For lists in which an entry that opens closes another one: the line that was touched stays under the pointer, also
 * when something long closes above it. `opened` tells that another entry is open now; the result belongs on the list.
 */
export function useStillLine(opened: unknown): { onClickCapture(event: MouseEvent): void } {
  const touched = useRef<{ line: Element; top: number }>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the lines move when another entry opens.
  useLayoutEffect(() => {
    if (!touched.current) return;
    const { line, top } = touched.current;
    touched.current = undefined;
    scrollerOf(line).scrollBy(0, line.getBoundingClientRect().top - top);
  }, [opened]);
  return {
    onClickCapture({ target }) {
      const line = target instanceof Element && target.closest('[aria-expanded]');
      touched.current = line ? { line, top: line.getBoundingClientRect().top } : undefined;
    },
  };
}
