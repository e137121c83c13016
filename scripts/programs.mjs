// Programs that the tests use and that npm doesn't bring.
import { exec } from 'node:child_process';
import { existsSync, readdirSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { promisify } from 'node:util';

/** The browser named in CHROMIUM, else the first one on PATH. */
export function findChromium() {
  return process.env.CHROMIUM ?? findProgram('chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable');
}

/**
 * Where no browser is installed, `playwright-core` takes one that it keeps in the user's own cache: fetches it there, and
 * says whether it runs. It may lack libraries of the system.
 */
export async function fetchChromium() {
  const { chromium } = await import('playwright-core');
  const isThere = async () => {
    const browser = await chromium.launch().catch(() => undefined);
    await browser?.close();
    return browser !== undefined;
  };
  if (await isThere()) return true;
  console.log('Fetching a browser …');
  await promisify(exec)('playwright-core install --only-shell chromium').catch(() => undefined);
  return isThere();
}

export const withoutChromium =
  '✗ Browser journeys need Chromium: install it (on Debian by `apt-get install chromium`), or name its program in CHROMIUM';

/** The WebDriver of WebKit, which has iPhones' engine and needs a screen. */
export function findWebKit() {
  return findProgram('xvfb-run') && findProgram('WebKitWebDriver');
}

/** The command that installs packages without a question, where there is one: for root on a system with apt-get. */
export function installationOf(/** @type {string[]} */ packages) {
  if (process.getuid?.() !== 0 || !findProgram('apt-get')) return undefined;
  const aptGet = 'DEBIAN_FRONTEND=noninteractive apt-get -q -y -o DPkg::Lock::Timeout=300';
  return `${aptGet} update && ${aptGet} install --no-install-recommends ${packages.join(' ')}`;
}

/** PostgreSQL's `initdb`, beside which its server stands. Debian keeps both off PATH. */
export function findPostgres() {
  const debian = '/usr/lib/postgresql';
  const versions = existsSync(debian) ? readdirSync(debian).sort((a, b) => Number(b) - Number(a)) : [];
  return findProgram('initdb') ?? versions.map(version => join(debian, version, 'bin/initdb')).find(existsSync);
}

function findProgram(/** @type {string[]} */ ...names) {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return names.flatMap(name => folders.map(folder => join(folder, name))).find(path => existsSync(path));
}
