import type { Client } from '#platform/client/client.ts';

const firstScripts = (page: Document): string =>
  Array.from(page.querySelectorAll('script[type=module][src]'), script => script.getAttribute('src')).join(' ');

/** The server sends another build of this page by now. */
async function isReplaced(): Promise<boolean> {
  const answer = await fetch('/', { cache: 'no-store' });
  const present = firstScripts(new DOMParser().parseFromString(await answer.text(), 'text/html'));
  return answer.ok && present !== '' && present !== firstScripts(document);
}

const marked = 'data-typed';

const isAnythingTyped = (): boolean =>
  Array.from(document.querySelectorAll<HTMLInputElement>(`[${marked}]`)).some(field => field.value !== '');

/**
 * A page that stays open lives longer than the files of its build, and can't load its further parts then. It is loaded
 * anew, unless that takes from somebody what stands in a field.
 */
export function followBuilds(client: Client): void {
  addEventListener('input', ({ target }) => (target as Element).setAttribute(marked, ''), { capture: true });
  addEventListener('vite:preloadError', async () => {
    // Without a line nothing is known.
    const isGone = await isReplaced().catch(() => false);
    if (isGone && !isAnythingTyped()) client.leaveBuild(firstScripts(document));
  });
}
