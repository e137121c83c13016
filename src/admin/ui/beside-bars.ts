import { scrollerOf } from './still-line.ts';

type Edge = 'top' | 'bottom';

/** The room that each bar takes, measured: bars wrap on narrow screens. */
const bars = new Map<HTMLElement, { scroller: HTMLElement; edge: Edge; room: number }>();

function clear(scroller: HTMLElement, edge: Edge): void {
  const rooms = [...bars.values()].filter(bar => bar.scroller === scroller && bar.edge === edge).map(bar => bar.room);
  const most = Math.max(0, ...rooms);
  scroller.style.setProperty(`scroll-padding-${edge}`, most ? `${most + 8}px` : null);
}

/**
 * For a bar that stays in sight while the rest scrolls, as its `ref`: a field that gets the focus, or is typed in,
 * comes to stand beside the bar and not behind it.
 */
const besideBar = (edge: Edge) => (bar: HTMLElement | null) => {
  if (!bar) return undefined;
  const scroller = scrollerOf(bar);
  const observer = new ResizeObserver(() => {
    const style = getComputedStyle(bar);
    const room = style.position === 'sticky' ? bar.offsetHeight + Number.parseFloat(style[edge]) : 0;
    bars.set(bar, { scroller, edge, room });
    clear(scroller, edge);
  });
  observer.observe(bar);
  return () => {
    observer.disconnect();
    bars.delete(bar);
    clear(scroller, edge);
  };
};

export const belowBar = besideBar('top');
export const aboveBar = besideBar('bottom');
