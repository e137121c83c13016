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

interface ConversationProps {
  count: number;
  /** Stands here until there is a message. */
  empty: ReactNode;
  children: ReactNode;
}

/**
 * Messages as list items, the oldest first. Each new one comes into sight, and screen readers tell it. Only the end of a
 * long list is drawn.
 */
export const Conversation = observer(({ count, empty, children }: ConversationProps) => {
  const conversation = useRef<HTMLDivElement>(null);
  const [first, setFirst] = useState(count - drawnAtOnce);
  const [end] = useState(Math.max(0, first));
  const messages = Children.toArray(children);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another number means another end.
  useEffect(() => {
    conversation.current?.scrollTo({ top: 0, behavior: 'smooth' });
  }, [count]);
  return (
    <div ref={conversation} className={count > 0 ? 'conversation' : 'conversation empty'} role="log">
      {count > 0 ? (
        <div>
          {end > 0 && (
            // Nobody wants to hear all that comes into sight on the way back.
            <ol aria-live="off">
              {first > 0 && <Earlier key={first} show={() => setFirst(first - drawnAtOnce)} />}
              <EachIfDrawable>{messages.slice(Math.max(0, first), end)}</EachIfDrawable>
            </ol>
          )}
          <ol>
            <EachIfDrawable>{messages.slice(end)}</EachIfDrawable>
          </ol>
        </div>
      ) : (
        empty
      )}
    </div>
  );
});
