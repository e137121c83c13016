import { useLayoutEffect } from 'react';

/** The window scrolls for all pages: the next one would open where the one before was left. */
export const useBeginAtTop = (): void => useLayoutEffect(() => void scrollTo(0, 0), []);
