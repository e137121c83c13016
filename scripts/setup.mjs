// Brings a machine with only Node.js to where the project runs. Nothing is installed yet when this starts,
// and Node.js may be too old: only built-in modules, and only syntax that old versions read.
import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));

const [wantedMajor, wantedMinor] = [20, 19];

/** Ends with one clear line when Node.js is too old, and installs the packages where they differ from the lock file. */
export function setUp() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  if (major < wantedMajor || (major === wantedMajor && minor < wantedMinor)) {
    console.error(`This needs Node.js ${wantedMajor}.${wantedMinor} or later; here is ${process.versions.node}.`);
    process.exit(1);
  }
  process.chdir(root);
  if (packagesAreCurrent()) return;
  console.log('Installing packages …');
  // An incremental install leaves whatever runs from node_modules undisturbed; `--no-save` keeps the lock file as it is.
  const install = existsSync('node_modules') ? ['install', '--no-save'] : ['ci'];
  try {
    execFileSync('npm', [...install, '--no-audit', '--no-fund', '--loglevel=error'], {
      stdio: 'inherit',
      shell: process.platform === 'win32',
    });
  } catch {
    console.error('The packages could not be installed.');
    process.exit(1);
  }
}

/** npm records what stands in node_modules in the same form as the lock file. */
function packagesAreCurrent() {
  const record = 'node_modules/.package-lock.json';
  if (!existsSync(record)) return false;
  const installed = packagesIn(record);
  return Object.entries(packagesIn('package-lock.json')).every(([path, wanted]) => {
    if (path === '') return true;
    const found = installed[path];
    // Optional packages for other systems are left out.
    return found ? found.version === wanted.version : wanted.optional === true;
  });
}

/** @returns {Record<string, { version?: string, optional?: boolean }>} */
function packagesIn(/** @type {string} */ lockFile) {
  return JSON.parse(readFileSync(lockFile, 'utf8')).packages;
}
