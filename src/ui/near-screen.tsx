import { observer } from 'mobx-react-lite';
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { IfDrawable } from './if-drawable.tsx';

const waiting = new Map<Element, () => void>();
let watcher: IntersectionObserver | undefined;

/** The observer that all such elements share: hundreds of them would cost what they spare. */
const watch = (): IntersectionObserver => {
  if (watcher) return watcher;
  // A printed page has no screen to come near: all is drawn before this function returns.
  addEventListener('beforeprint', () => flushSync(() => waiting.forEach(show => void show())));
  // Nor has a copy: in a spreadsheet nobody would see that rows of a statement are missing.
  addEventListener('copy', () => {
    const chosen = [...waiting].filter(([place]) => getSelection()?.containsNode(place, true));
    flushSync(() => chosen.forEach(([, show]) => void show()));
  });
  watcher = new IntersectionObserver(
    entries => {
      for (const { isIntersecting, target } of entries) if (isIntersecting) waiting.get(target)?.();
    },
    { rootMargin: '600px', scrollMargin: '600px' },
  );
  return watcher;
};

interface NearScreenProps {
  /** Pixels of the content's height, about: the place is kept for it. */
  height: number;
  /** The content is known to come into sight. */
  isNear?: boolean;
  /** Stands in the content's place until then: for the browser's search, and to be read out. */
  name: ReactNode;
  children: () => ReactNode;
}

/** Does something once the element comes near the screen. */
export function useNearScreen(element: RefObject<Element | null>, show: () => void): void {
  const latest = useRef(show);
  latest.current = show;
  useEffect(() => {
    const place = element.current;
    if (!place) return;
    waiting.set(place, () => latest.current());
    watch().observe(place);
    return () => {
      waiting.delete(place);
      watch().unobserve(place);
    };
  }, [element]);
}

/** Draws its content once that comes near the screen, for good: typed values stay when it scrolls away. */
export const NearScreen = observer(({ height, isNear: isNearAtOnce = false, name, children }: NearScreenProps) => {
  const place = useRef<HTMLDivElement>(null);
  const [isNear, setNear] = useState(isNearAtOnce);
  useNearScreen(place, () => setNear(true));
  if (isNear) return <IfDrawable>{children()}</IfDrawable>;
  return (
    <div ref={place} style={{ height }}>
      {name}
    </div>
  );
});
