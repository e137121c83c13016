/*
 * Runs the project's checks: it sets up, then checks types, lints, builds and installs browsers
 * side by side, and runs the tests last. A command that fails doesn't throw but adds a name to the
 * shared list `failures`, so that one run shows everything that is wrong. That list gives the exit
 * code at the end.
 */
import { spawn } from 'node:child_process';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { setUp } from './setup.mjs';

await setUp();
/**
 * Loaded only once setUp() has finished; a static import would be evaluated before it.
 */
const { fetchChromium, findChromium, findPostgres, findWebKit, installationOf, withoutChromium } = await import(
  './programs.mjs'
);

/** @type {string[]} */
const failures = [];

/**
 * The two holes skip the results of types and lint. What remains is [build, browsers]: a type
 * error still fails the run, but only a missing build or browser cuts the tests down to the unit
 * project.
 */
const [, , ...needsOfJourneys] = await Promise.all([
  runStep('types', 'tsc'),
  runStep('lint and format', 'biome check'),
  runStep('build', 'node scripts/build.mjs'),
  installBrowsers(),
]);
if (!findWebKit()) console.log('- WebKit’s driver is not installed: skipping the journey in the engine of iPhones');
if (!findPostgres()) console.log('- PostgreSQL is not installed: skipping the tests that need its server');
const count = await runTests(needsOfJourneys.every(Boolean) ? [] : ['--project=unit']);

if (failures.length > 0) console.log(`✗ failed: ${failures.join(', ')}`);
if (count) console.log(count);
process.exitCode = failures.length > 0 ? 1 : 0;

async function installBrowsers() {
  const packages = findChromium() ? [] : ['chromium'];
  if (!findWebKit()) packages.push('webkit2gtk-driver', 'xvfb', 'xauth');
  const command = packages.length > 0 && installationOf(packages);
  if (command) return runStep('install browsers', command);
  // Reached when nothing is missing or no install command is known. Chromium alone decides here,
  // so the journeys also run without WebKit's driver.
  if (findChromium() || (await fetchChromium())) return true;
  console.log(withoutChromium);
  failures.push('journeys, without Chromium');
  return false;
}

/** Runs a command and prints one line for it, with its output only when it fails. */
async function runStep(/** @type {string} */ name, /** @type {string} */ command) {
  const started = performance.now();
  const child = spawn(command, { shell: true, stdio: ['ignore', 'pipe', 'pipe'] });
  let output = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream.on('data', text => {
      output += text;
    });
  }
  const hasPassed = (await exitCode(child)) === 0;
  const seconds = ((performance.now() - started) / 1000).toFixed(1);
  console.log(`${hasPassed ? '✓' : '✗'} ${name} (${seconds} s)${hasPassed ? '' : `\n${output}`}`);
  if (!hasPassed) failures.push(name);
  return hasPassed;
}

/** Runs the tests in sight and gives their number in a plain line. */
async function runTests(/** @type {string[]} */ parameters) {
  const report = '.cache/tests.json';
  // An earlier report would otherwise pass for this run's count if the tests end before they write
  // one.
  rmSync(report, { force: true });
  const vitest = ['node_modules/vitest/vitest.mjs', 'run', '--reporter=default', '--reporter=json'];
  const child = spawn(
    process.execPath,
    [...vitest, `--outputFile.json=${report}`, ...parameters, ...process.argv.slice(2)],
    { stdio: ['ignore', 'inherit', 'inherit'] },
  );
  if ((await exitCode(child)) !== 0) failures.push('tests');
  if (!existsSync(report)) return undefined;
  const { numPassedTests, numFailedTests, numPendingTests } = JSON.parse(readFileSync(report, 'utf8'));
  return `${numPassedTests} passed, ${numFailedTests} failed, ${numPendingTests} skipped`;
}

/** @returns {Promise<number | null>} */
function exitCode(/** @type {import('node:child_process').ChildProcess} */ child) {
  // 'close' comes after the output streams have ended, so runStep() holds the whole output by
  // then. A child that a signal ended gives null, which counts as failed.
  return new Promise((resolve, reject) => child.on('error', reject).on('close', resolve));
}
