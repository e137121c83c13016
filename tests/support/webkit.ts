import { spawn } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { onTestFinished } from 'vitest';
import { findWebKit } from '../../scripts/programs.mjs';
import { freePort } from './server.ts';

/** The driver of WebKit, where it is installed; without it, the journey of an iPhone is skipped. */
export const webKitProgram = findWebKit();

const secondsToWait = 60;

/** A page in WebKit, the engine of iPhones, as wide as the smallest window there is. It speaks plain WebDriver. */
/** By this the WebDriver standard names elements among other values. */
const elementKey = 'element-6066-11e4-a52e-4f735466cecf';

export class WebKitPage {
  readonly #session: string;

  constructor(session: string) {
    this.#session = session;
  }

  #ask = (method: string, path: string, body?: object) => askDriver(method, this.#session + path, body);

  open = (url: string) => this.#ask('POST', '/url', { url });

  /** Runs within the page, as WebDriver has it: an expression of its own, without anything around it. */
  evaluate = <T>(expression: string): Promise<T> =>
    this.#ask('POST', '/execute/sync', { script: `return (${expression})`, args: [] }) as Promise<T>;

  /** Waits for an element in sight that has come to rest, by its kind and the beginning of its name. */
  async find(selector: string, name = ''): Promise<string> {
    const look = `[...document.querySelectorAll(${JSON.stringify(selector)})]
      .filter(found => [found.ariaLabel, found.innerText, found.querySelector('svg')?.ariaLabel]
        .some(text => text?.trim().startsWith(${JSON.stringify(name)})))
      .map(found => {
        found.scrollIntoView({ block: 'nearest' });
        const place = found.getBoundingClientRect();
        const top = document.elementFromPoint(place.x + place.width / 2, place.y + place.height / 2);
        return top && [found, found.closest('label')].some(part => part?.contains(top)) && [found, JSON.stringify(place)];
      })
      .find(Boolean)`;
    let place: string | undefined;
    for (const deadline = Date.now() + secondsToWait * 1000; Date.now() < deadline; await setTimeout(50)) {
      const [element, now] = (await this.evaluate<[Record<string, string>, string] | null>(look)) ?? [];
      if (element && now === place) return Object.values(element)[0] ?? '';
      place = now;
    }
    throw new Error(`There is no ${selector} "${name}" in: ${await this.evaluate('document.body.innerText')}`);
  }

  async press(name: string, selector = 'button, [role=button]'): Promise<void> {
    for (const deadline = Date.now() + secondsToWait * 1000; ; await setTimeout(50)) {
      try {
        const found = await this.find(selector, name);
        const script = `window.isTapped = false; arguments[0].addEventListener('click', () => (window.isTapped = true))`;
        await this.#ask('POST', '/execute/sync', { script, args: [{ [elementKey]: found }] });
        await this.#ask('POST', `/element/${found}/click`, {});
        // On a busy machine a movement may begin late, and the tap meets what lies below.
        if ((await this.evaluate('window.isTapped')) !== false) return;
        throw new Error(`"${name}" moved away from the tap`);
      } catch (error) {
        // An element that still moves, or lies under one that leaves, can't be tapped yet.
        if (Date.now() > deadline) throw error;
      }
    }
  }

  /** Gives a file to the field whose name begins like this. */
  async choose(name: string, path: string): Promise<void> {
    const field = await this.find('input[type=file]', name);
    await this.#ask('POST', `/element/${field}/value`, { text: resolve(path) });
  }

  /** Types into the field that has the focus. */
  async type(text: string): Promise<void> {
    const actions = [...text].flatMap(value => ['keyDown', 'keyUp'].map(type => ({ type, value })));
    await this.#ask('POST', '/actions', { actions: [{ type: 'key', id: 'keyboard', actions }] });
  }

  async screenshot(path: string): Promise<void> {
    writeFileSync(path, Buffer.from(String(await this.#ask('GET', '/screenshot')), 'base64'));
  }

  resize = (width: number, height: number) => this.#ask('POST', '/window/rect', { width, height });
  close = () => this.#ask('DELETE', '');
}

async function askDriver(method: string, url: string, body?: object): Promise<unknown> {
  const answer = await fetch(url, { method, body: body && JSON.stringify(body) });
  const { value } = (await answer.json()) as { value: { error?: string; message?: string } | null };
  if (!answer.ok) throw new Error(`${value?.error}: ${value?.message}`);
  return value;
}

/** Opens a page on a screen that nobody sees, for the test that calls; one that fails leaves a picture. */
export async function openWebKit(): Promise<WebKitPage> {
  if (!webKitProgram) throw new Error('WebKit is not installed.');
  const port = await freePort();
  // The shell's input ends when this process does, however it does, and takes the browser and its screen with it.
  const command = ['xvfb-run', '-a', webKitProgram, `--port=${port}`];
  const shell = spawn('sh', ['-c', '"$@" & cat; kill 0', 'sh', ...command], {
    detached: true,
    // The journey reads the pages in English.
    env: { ...process.env, LC_ALL: 'C.UTF-8', LANGUAGE: 'en' },
    stdio: ['pipe', 'ignore', 'ignore'],
  });
  onTestFinished(() => void shell.stdin.end());

  const driver = `http://127.0.0.1:${port}`;
  for (const deadline = Date.now() + secondsToWait * 1000; ; await setTimeout(50)) {
    const answer = await fetch(`${driver}/status`).catch(() => undefined);
    if (answer?.ok) break;
    if (Date.now() > deadline) throw new Error('The driver of WebKit did not start.');
  }
  const { sessionId } = (await askDriver('POST', `${driver}/session`, { capabilities: {} })) as { sessionId: string };
  const page = new WebKitPage(`${driver}/session/${sessionId}`);
  await page.resize(360, 780);
  onTestFinished(async ({ task }) => {
    if (task.result?.state === 'fail') {
      mkdirSync('.cache/failures', { recursive: true });
      await page.screenshot(`.cache/failures/webkit-${Date.now()}.png`);
    }
    await page.close();
  });
  return page;
}
