import type { Client } from '#platform/client/client.ts';

const firstScripts = (page: Document): string =>
  Array.from(page.querySelectorAll('script[type=module][src]'), script => script.getAttribute('src')).join(' ');

/** Whether the server has another build of this page by now. */
async function isReplaced(): Promise<boolean> {
  const answer = await fetch('/', { cache: 'no-store' });
  const present = firstScripts(new DOMParser().parseFromString(await answer.text(), 'text/html'));
  return answer.ok && present !== '' && present !== firstScripts(document);
}

const marked = 'data-typed';

const isAnythingTyped = (): boolean =>
  Array.from(document.querySelectorAll<HTMLInputElement>(`[${marked}]`)).some(field => field.value !== '');

/**
 * Loads a page anew whose build has gone from the server: it stays open for longer than its files, and can't load
 * further parts then. It waits while somebody has typed into a field.
 */
export function followBuilds(client: Client): void {
  addEventListener('input', ({ target }) => (target as Element).setAttribute(marked, ''), { capture: true });
  addEventListener('vite:preloadError', async () => {
    // Without a connection nobody knows which build the server has.
    const isGone = await isReplaced().catch(() => false);
    if (isGone && !isAnythingTyped()) client.leaveBuild(firstScripts(document));
  });
}
