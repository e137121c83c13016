import './message-line.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { ErrorMessage } from './text-field.tsx';

const millisecondsToRead = 5000;

/** A message as a function, read whenever it shows: the texts of its language may still be on their way. */
export type Message = () => string;

/** A message that goes after its own time, also when another took its place meanwhile. */
export function useShortMessage(): readonly [message: string, show: (message?: Message) => void] {
  const [message, setMessage] = useState<Message>();
  const show = (next?: Message) => {
    setMessage(() => next);
    if (next) setTimeout(() => setMessage(undefined), millisecondsToRead);
  };
  return [message?.() ?? '', show];
}

/** The place of a form's message: folded away while there is none. */
export const MessageLine = observer(({ children }: { children?: ReactNode }) => {
  const line = useRef<HTMLDivElement>(null);
  const isActive = !!children;
  // The button of a long form can be far below it.
  useEffect(() => {
    if (isActive) line.current?.scrollIntoView({ block: 'nearest' });
  }, [isActive]);
  return (
    <div ref={line} className={`messageLine ${isActive ? 'active' : ''}`}>
      <div>{children && <ErrorMessage>{children}</ErrorMessage>}</div>
    </div>
  );
});
