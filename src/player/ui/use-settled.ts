import { useEffect, useState } from 'react';

/** Milliseconds in which the second tap of a double one comes. */
const millisecondsToSettle = 300;

/** Whether something has been shown for a moment: many people tap twice, and mean the screen before. */
export function useSettled(shown: string): boolean {
  const [settled, setSettled] = useState<string>();
  useEffect(() => {
    const timer = setTimeout(() => setSettled(shown), millisecondsToSettle);
    return () => clearTimeout(timer);
  }, [shown]);
  return settled === shown;
}
