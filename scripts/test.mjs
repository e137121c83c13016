import { spawn } from 'node:child_process';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { setUp } from './setup.mjs';

setUp();
const { chromiumInstallation, findChromium, findPostgres } = await import('./programs.mjs');

const types = runStep('types', 'tsc');
const lint = runStep('lint and format', 'biome check');
const build = runStep('build', 'node scripts/build.mjs');
const chromium = findChromium() ? true : installChromium();
const checksPass = (await Promise.all([types, lint])).every(Boolean);
const journeysCanRun = (await Promise.all([build, chromium])).every(Boolean);

if (!findPostgres()) console.log('- PostgreSQL is not installed: skipping the tests that need its server');
const testsPass = await runTests(journeysCanRun ? [] : ['--project=unit']);
process.exitCode = checksPass && journeysCanRun && testsPass ? 0 : 1;

function installChromium() {
  const command = chromiumInstallation();
  if (command) return runStep('install Chromium', command);
  console.log('✗ Browser journeys need Chromium: install it, or name its program in CHROMIUM');
  return false;
}

/** Runs a command and prints one line for it, with its output only when it fails. */
async function runStep(/** @type {string} */ name, /** @type {string} */ command) {
  const started = performance.now();
  const child = spawn(command, { shell: true, stdio: ['ignore', 'pipe', 'pipe'] });
  let output = '';
  for (const stream of [child.stdout, child.stderr])
    stream.on('data', text => {
      output += text;
    });
  const passed = (await exitCode(child)) === 0;
  const seconds = ((performance.now() - started) / 1000).toFixed(1);
  console.log(`${passed ? '✓' : '✗'} ${name} (${seconds} s)${passed ? '' : `\n${output}`}`);
  return passed;
}

/** Runs the tests in sight and closes with their number in a plain line. */
async function runTests(/** @type {string[]} */ parameters) {
  const report = '.cache/tests.json';
  rmSync(report, { force: true });
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
  const vitest = ['node_modules/vitest/vitest.mjs', 'run', ...reporters];
  const child = spawn(process.execPath, [...vitest, ...parameters, ...process.argv.slice(2)], {
    stdio: ['ignore', 'inherit', 'inherit'],
  });
  const passed = (await exitCode(child)) === 0;
  if (existsSync(report)) {
    const { numPassedTests, numFailedTests, numPendingTests } = JSON.parse(readFileSync(report, 'utf8'));
    console.log(`${numPassedTests} passed, ${numFailedTests} failed, ${numPendingTests} skipped`);
  }
  return passed;
}

/** @returns {Promise<number | null>} */
function exitCode(/** @type {import('node:child_process').ChildProcess} */ child) {
  return new Promise((resolve, reject) => child.on('error', reject).on('close', resolve));
}
