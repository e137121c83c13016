import { useEffect, useState } from 'react';
import type { setMessageReadStatus as SetMessageReadStatus } from '#model/play/message-operations.ts';
import type { Message, MessageType } from '#model/play/messages.ts';
import { remote } from '#platform/client/remote.ts';

const setMessageReadStatus = remote<typeof SetMessageReadStatus>('setMessageReadStatus');

/**
 * Counts the other side's messages as read while somebody has the conversation in sight, also those that aren't drawn
 * yet. In a tab behind others, or on a locked phone, nobody reads: the message goes on waiting for whoever looks first.
 */
export function useReading(messages: readonly Message[], ownType: MessageType): void {
  const [told] = useState(() => new Set<string>());
  const unread = messages.filter(({ type, readStatus }) => type !== ownType && readStatus === 'unread');
  const ids = unread.map(({ _id }) => _id).join();
  useEffect(() => {
    const read = () => {
      if (document.visibilityState !== 'visible') return;
      for (const id of ids.split(',')) {
        if (!id || told.has(id)) continue;
        told.add(id);
        setMessageReadStatus(id, 'read').catch(error => console.warn(error));
      }
    };
    read();
    document.addEventListener('visibilitychange', read);
    return () => document.removeEventListener('visibilitychange', read);
  }, [ids, told]);
}
