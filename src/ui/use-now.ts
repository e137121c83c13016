import { useLayoutEffect, useState } from 'react';
import { serverNow } from '#platform/shared/clock.ts';

/** The server's time in milliseconds, anew each second for as long as something counts down. */
export function useNow(isCounting = true): number {
  const [now, setNow] = useState(serverNow);
  useLayoutEffect(() => {
    if (!isCounting) return;
    const tick = () => setNow(serverNow());
    tick();
    const ticking = setInterval(tick, 1000);
    return () => clearInterval(ticking);
  }, [isCounting]);
  // Once nothing counts down, the last tick is the time before the end.
  return isCounting ? now : serverNow();
}
