import './conversation.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useRef } from 'react';
import { EachIfDrawable } from '../if-drawable.tsx';

/** Messages as list items, the oldest first. Each new one comes into sight. */
export const Conversation = observer(({ count, children }: { count: number; children: ReactNode }) => {
  const conversation = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another number means another end.
  useEffect(() => {
    conversation.current?.scrollTo({ top: 0, behavior: 'smooth' });
  }, [count]);
  return (
    <div ref={conversation} className="conversation">
      <ol>
        <EachIfDrawable>{children}</EachIfDrawable>
      </ol>
    </div>
  );
});
