import { useEffect, useState } from 'react';
import { phone } from '#platform/client/phone/phone.ts';

/** Tells where the phone points while that is wanted. A compass that fails once is left alone. */
export function useHeading(isWanted: boolean, turned: (heading: number) => void): void {
  const [hasFailed, setFailed] = useState(false);
  useEffect(() => {
    if (!isWanted || hasFailed) return;
    // A phone that doesn't know its direction says nothing, or 0.
    return phone.compass?.watch(
      heading => heading && turned(heading),
      () => setFailed(true),
    );
  }, [isWanted, hasFailed, turned]);
}
