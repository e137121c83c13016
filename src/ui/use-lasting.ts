import { useState } from 'react';

/** The last value, for as long as the new one is the same. */
export function useLasting<T>(next: T, isSame: (next: T, last: T) => boolean): T {
  const [last, setLast] = useState(next);
  if (next === last || isSame(next, last)) return last;
  setLast(next);
  return next;
}
