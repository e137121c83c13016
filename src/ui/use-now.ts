import { useLayoutEffect, useState } from 'react';

/** The time of this phone in milliseconds, anew each second for as long as something counts down. */
export function useNow(isCounting = true): number {
  const [now, setNow] = useState(Date.now);
  useLayoutEffect(() => {
    if (!isCounting) return;
    const tick = () => setNow(Date.now());
    tick();
    const ticking = setInterval(tick, 1000);
    return () => clearInterval(ticking);
  }, [isCounting]);
  return now;
}
