// Programs that the tests use and that npm doesn't bring.
import { existsSync, readdirSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The browser named in CHROMIUM, else the first one on PATH. */
export function findChromium() {
  return process.env.CHROMIUM ?? findProgram('chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable');
}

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
