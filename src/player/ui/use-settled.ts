import { useEffect, useState } from 'react';

/** Longer than anybody waits between the two taps of a double one. */
const millisecondsToSettle = 300;

/** Whether this has been shown for a moment. Until then taps are meant for what was there before: many people tap twice. */
export function useSettled(shown: string): boolean {
  const [settled, setSettled] = useState<string>();
  useEffect(() => {
    const timer = setTimeout(() => setSettled(shown), millisecondsToSettle);
    return () => clearTimeout(timer);
  }, [shown]);
  return settled === shown;
}
