import './conversation.css';
import { observer } from 'mobx-react-lite';
import { Children, type ReactNode, useEffect, useRef, useState } from 'react';
import { EachIfDrawable } from '../if-drawable.tsx';
import { useNearScreen } from '../near-screen.tsx';

const drawnAtOnce = 40;

/** Stands before the messages that are drawn, and asks for earlier ones when it comes near the screen. */
const Earlier = observer(({ show }: { show(): void }) => {
  const place = useRef<HTMLLIElement>(null);
  useNearScreen(place, show);
  return <li ref={place} className="earlier" aria-hidden />;
});

/** Messages as list items, the oldest first. Each new one comes into sight. Only the end of a long list is drawn. */
export const Conversation = observer(({ count, children }: { count: number; children: ReactNode }) => {
  const conversation = useRef<HTMLDivElement>(null);
  const [first, setFirst] = useState(count - drawnAtOnce);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another number means another end.
  useEffect(() => {
    conversation.current?.scrollTo({ top: 0, behavior: 'smooth' });
  }, [count]);
  return (
    <div ref={conversation} className="conversation">
      <ol>
        {first > 0 && <Earlier key={first} show={() => setFirst(first - drawnAtOnce)} />}
        <EachIfDrawable>{Children.toArray(children).slice(Math.max(0, first))}</EachIfDrawable>
      </ol>
    </div>
  );
});
