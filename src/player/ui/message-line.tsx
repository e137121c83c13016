import './message-line.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import { ErrorMessage } from './text-field.tsx';

const millisecondsToRead = 5000;

/** It is read whenever it shows: its language may still be on its way. */
export type Message = () => string;

/** A message that goes by itself: each has its own time, also when another took its place meanwhile. */
export function useShortMessage(): readonly [message: string, show: (message?: Message) => void] {
  const [message, setMessage] = useState<Message>();
  const show = (next?: Message) => {
    setMessage(() => next);
    if (next) setTimeout(() => setMessage(undefined), millisecondsToRead);
  };
  return [message?.() ?? '', show];
}

/** The place of a form's message: folded away while there is none. */
export const MessageLine = observer(({ children }: { children?: ReactNode }) => (
  <div className={`messageLine ${children ? 'active' : ''}`}>
    <div>{children && <ErrorMessage>{children}</ErrorMessage>}</div>
  </div>
));
