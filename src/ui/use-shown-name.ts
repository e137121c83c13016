import { useEffect, useState } from 'react';

const millisecondsOfName = 3000;

/** Whether the name beside a value shows: for a moment when the value changes, and after `show`. */
export function useShownName(value: unknown): { isShown: boolean; show(): void } {
  const [last, setLast] = useState(value);
  // Counts the changes and calls that show the name; 0 while it is hidden.
  const [calls, setCalls] = useState(0);
  if (last !== value) {
    setLast(value);
    setCalls(calls + 1);
  }
  useEffect(() => {
    if (!calls) return;
    const hiding = setTimeout(() => setCalls(0), millisecondsOfName);
    return () => clearTimeout(hiding);
  }, [calls]);
  return { isShown: calls > 0, show: () => setCalls(calls || 1) };
}
