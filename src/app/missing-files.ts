import type { Client } from '#platform/client/client.ts';
import { isPageHeld } from '#platform/client/held-page.ts';
import { failedAgain } from '#platform/client/load-patiently.ts';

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

/** The field whose camera, or choice of files, is open. */
let choosing: EventTarget | undefined;

function followChoices({ target }: Event): void {
  // Older browsers don't tell of a choice that was cancelled, but by then the page is touched again.
  choosing = target instanceof HTMLInputElement && target.type === 'file' ? target : undefined;
  const end = () => {
    choosing = undefined;
  };
  for (const kind of ['change', 'cancel']) choosing?.addEventListener(kind, end, { once: true });
}

/** Whether a new page would lose something: words, a photo that is being taken, or a file on its way. */
const isInUse = (): boolean => !!choosing || isAnythingTyped() || isPageHeld();

/** Whether the file that a failed import names can be fetched by now, and so can all that the parts of this page import. */
async function isInReach({ message }: Error): Promise<boolean> {
  const imported = Array.from(document.querySelectorAll<HTMLLinkElement>('link[as=script]'), ({ href }) => href);
  const files = new Set([...imported, ...(message.match(/https?:\S+/) ?? [])]);
  const isWhole = async (file: string) => {
    const answer = await fetch(file);
    await answer.blob();
    return answer.ok;
  };
  const answers = await Promise.all(Array.from(files, isWhole)).catch(() => [false]);
  return answers.every(Boolean);
}

/**
 * Loads a page anew that can't load a further part. It may have stayed open for longer than the server keeps the files of
 * its build. And many browsers remember an import that failed, as long as the page lives: each such file has the page
 * loaded anew once, when somebody waits for it. Both wait while that would lose something.
 */
export function followMissingFiles(client: Client): void {
  addEventListener('input', ({ target }) => (target as Element).setAttribute(marked, ''), { capture: true });
  addEventListener('click', followChoices, { capture: true });
  const imports = new WeakSet<Error>();
  addEventListener('vite:preloadError', async ({ payload }) => {
    imports.add(payload);
    // Without a connection nobody knows which build the server has.
    const isGone = await isReplaced().catch(() => false);
    if (isGone && !isInUse()) client.loadAnew(firstScripts(document));
  });
  failedAgain.add(async failure => {
    if (!(failure instanceof Error && imports.has(failure)) || !(await isInReach(failure))) return;
    if (!isInUse()) client.loadAnew(failure.message);
  });
}
