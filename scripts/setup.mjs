// Brings a machine with only Node.js to where the project runs. Nothing is installed yet when this starts,
// and Node.js may be too old: only built-in modules, and only syntax that old versions read.
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));

const [wantedMajor, wantedMinor] = [20, 19];

// Stands while packages are installed: where the mark is left, npm was broken off, and half packages look like whole
// ones.
const mark = '.cache/installing';
/** npm's own record of what it has installed. */
const record = 'node_modules/.package-lock.json';
const isWindows = process.platform === 'win32';

/** Ends with one clear line when Node.js is too old, and installs the packages where they differ from the lock file. */
export async function setUp() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  if (major < wantedMajor || (major === wantedMajor && minor < wantedMinor)) {
    console.error(`This needs Node.js ${wantedMajor}.${wantedMinor} or later; here is ${process.versions.node}.`);
    process.exit(1);
  }
  process.chdir(root);
  await othersHaveInstalled();
  const wasBrokenOff = existsSync(mark);
  if (!wasBrokenOff && packagesAreCurrent()) return;
  console.log('Installing packages …');
  // The build needs packages for development, which npm leaves out where the system's NODE_ENV is "production".
  const options = ['--include=dev', '--no-audit', '--no-fund'];
  // After an update that somebody broke off, npm's cache still has the packages of the release before: going back to it
  // needs no registry.
  const isInCache = wasBrokenOff && (await runNpm(['ci', '--offline', ...options, '--loglevel=silent'])) === 0;
  options.push('--loglevel=error');
  if (!isInCache) await install(options, wasBrokenOff || !existsSync('node_modules'));
  // npm counts it as a success when its cache lacks the build's own programs for this system: these follow.
  else await runNpm(['install', '--no-save', ...options]);
  bringToDisk();
  rmSync(mark, { force: true });
  if (!packagesAreCurrent()) console.error('Some packages did not come, as over a weak line: try once more.');
}

/** Ends this process when npm fails. */
async function install(/** @type {string[]} */ options, /** @type {boolean} */ isAnew) {
  const installed = () => existsSync(record) && readFileSync(record, 'utf8');
  const before = !isAnew && installed();
  // An incremental install leaves whatever runs from node_modules undisturbed; `--no-save` keeps the lock file as it is.
  const code = await runNpm([...(isAnew ? ['ci'] : ['install', '--no-save']), ...options]);
  if (code === 0) return;
  // An update that npm gives up by itself leaves the packages as they were: the release before starts with them.
  if (code !== null && before && installed() === before) {
    rmSync(mark, { force: true });
    // A server that is built already needs none of the build's programs.
    if (packagesAreCurrent({ butPrograms: true })) return;
  }
  console.error('The packages could not be installed.');
  process.exit(1);
}

/** Flushes all files to the disk: after a power cut nothing may count as done whose files never reached it. */
export function bringToDisk() {
  if (!isWindows) spawnSync('sync');
}

/** Two servers of one machine may start from the same folder: whoever installs touches the mark each second. */
async function othersHaveInstalled() {
  const touched = () => statSync(mark, { throwIfNoEntry: false })?.mtimeMs ?? 0;
  const isTouched = () => Math.abs(Date.now() - touched()) < 10_000;
  if (isTouched()) console.log('Packages were being installed a moment ago: waiting for the end of it …');
  while (isTouched()) await sleep(500);
}

function touch(/** @type {Date} */ time) {
  try {
    mkdirSync(dirname(mark), { recursive: true });
    writeFileSync(mark, '');
    utimesSync(mark, time, time);
  } catch {
    // Where nothing can be written, npm says so itself.
  }
}

/**
 * Gives npm's exit code: none when it was ended, an error when there is no npm. Whoever ends this process ends npm first:
 * it would go on beside the next start.
 */
async function runNpm(/** @type {string[]} */ parameters) {
  touch(new Date());
  const npm = spawn('npm', parameters, { stdio: 'inherit', shell: isWindows });
  const touching = setInterval(() => touch(new Date()), 1000);
  /** @type {NodeJS.Signals | undefined} */
  let told;
  const end = (/** @type {NodeJS.Signals} */ signal) => {
    told = signal;
    npm.kill('SIGKILL');
  };
  const signals = /** @type {const} */ (['SIGINT', 'SIGTERM', 'SIGHUP']);
  for (const signal of signals) process.on(signal, end);
  const code = await new Promise(resolve => npm.on('error', resolve).on('exit', resolve));
  clearInterval(touching);
  for (const signal of signals) process.off(signal, end);
  // The next start needn't wait for this one.
  if (code !== 0) touch(new Date(0));
  if (told) {
    process.kill(process.pid, told);
    await sleep(1000);
  }
  return code;
}

/** Whether the installed packages are those of the lock file: npm records them in the same form. */
function packagesAreCurrent({ butPrograms = false } = {}) {
  if (!existsSync(record)) return false;
  const installed = packagesIn(record);
  return Object.entries(packagesIn('package-lock.json')).every(([path, wanted]) => {
    if (path === '') return true;
    const found = installed[path];
    if (found) return found.version === wanted.version;
    return wanted.optional === true && (butPrograms || !isForThisSystem(wanted));
  });
}

/** @typedef {{ version?: string, optional?: boolean, os?: string[], cpu?: string[], libc?: string[] }} Package */

/**
 * Whether an optional package is a program for this system: the build needs its own. npm counts it as a success when the
 * line fails for one, and leaves it out.
 */
function isForThisSystem(/** @type {Package} */ { os, cpu, libc }) {
  if (!os?.includes(process.platform) || !cpu?.includes(process.arch)) return false;
  return !libc || libc.includes(libraryHere());
}

/** The C library of a Linux system, as packages name it. */
function libraryHere() {
  const { header } = /** @type {{ header: { glibcVersionRuntime?: string } }} */ (process.report.getReport());
  return header.glibcVersionRuntime ? 'glibc' : 'musl';
}

/** @returns {Record<string, Package>} */
function packagesIn(/** @type {string} */ lockFile) {
  return JSON.parse(readFileSync(lockFile, 'utf8')).packages;
}

// Commands that need nothing else of it run this file first.
if (process.argv[1] === fileURLToPath(import.meta.url)) await setUp();
