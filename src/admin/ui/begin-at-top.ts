import { useLayoutEffect } from 'react';

/** Shows a page from its top: the window scrolls for all pages, and would stay where the one before was left. */
export const useBeginAtTop = (): void => useLayoutEffect(() => void scrollTo(0, 0), []);
