/*
 * Runs a copy of the real set-up script in throwaway folders where a small fake npm comes first on
 * the PATH, and judges it by exit codes and by the commands noted in the file `asked`. A test
 * changes the lock file with `want` and starts the script several times in the same folder, so
 * what one start leaves behind decides what the next one asks of npm. The last test needs no
 * process: it calls `removeOldAssets` on a folder of empty files, with a made-up clock.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  chmodSync,
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { expect, test } from 'vitest';
import { removeOldAssets } from '../scripts/old-assets.mjs';

// Takes npm's place: notes its arguments, leaves half of the packages, and the rest when it is given time. Without a
// registry it gives up, unless its cache has all.
const npm = `#!/usr/bin/env node
const { appendFileSync, mkdirSync, writeFileSync } = require('node:fs');
const isOffline = process.argv.includes('--offline');
appendFileSync('asked', process.argv[2] + (isOffline ? '-offline ' : ' '));
if (process.env.REGISTRY === 'none' && !isOffline) process.exit(1);
mkdirSync('node_modules', { recursive: true });
writeFileSync('node_modules/.package-lock.json', '{"packages":{}}');
setTimeout(() => appendFileSync('asked', 'done '), process.env.REGISTRY === 'slow' ? 60_000 : 0);
`;

function newFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'set-up-'));
  mkdirSync(join(folder, 'scripts'));
  // The source path is relative, so the tests must run from the root of the repository. `start`
  // sets no working folder either: `asked` turns up here because the script runs npm in the folder
  // above its own.
  cpSync('scripts/setup.mjs', join(folder, 'scripts/setup.mjs'));
  writeFileSync(join(folder, 'npm'), npm);
  chmodSync(join(folder, 'npm'), 0o755);
  const want = (packages: object) => writeFileSync(join(folder, 'package-lock.json'), JSON.stringify({ packages }));
  want({});
  const start = (REGISTRY = '') =>
    spawn(process.execPath, [join(folder, 'scripts/setup.mjs')], {
      env: { ...process.env, PATH: folder + delimiter + process.env.PATH, REGISTRY },
    });
  const asked = () => (existsSync(join(folder, 'asked')) ? readFileSync(join(folder, 'asked'), 'utf8') : '');
  return { folder, want, start, asked };
}

test('packages whose installation was broken off are installed anew, without a registry where possible, and then never again', async () => {
  const { folder, start, asked } = newFolder();
  const first = start('slow');
  await expect.poll(asked).toBe('ci ');
  // The fake npm notes `ci` before it writes this file. Killing the script earlier could leave no
  // packages at all, instead of an installation that looks finished but lacks its `done`.
  await expect.poll(() => existsSync(join(folder, 'node_modules/.package-lock.json'))).toBe(true);
  first.kill('SIGTERM');
  expect(await once(first, 'exit')).toEqual([null, 'SIGTERM']);

  // Offline, `ci` gets as far as `done`; the one `install` exits before it, for want of a
  // registry, and still both starts end with 0.
  for (const _ of [2, 3]) expect(await once(start('none'), 'exit')).toEqual([0, null]);
  expect(asked()).toBe('ci ci-offline done install ');
});

test('the build’s own programs for this system, which npm leaves out when the line fails for them, come at the next start', async () => {
  const { want, start, asked } = newFolder();
  const program = { version: '1.0.0', optional: true, os: [process.platform], cpu: [process.arch] };
  const others = {
    'node_modules/other-system': { ...program, os: ['other'] },
    'node_modules/other-library': { ...program, libc: ['other'] },
  };
  const outcome = async (registry?: string) => {
    const process = start(registry);
    const told = (await process.stderr.toArray()).join('');
    // The process may have ended while its stderr was read. Its `exit` event would then never come
    // again, so the stored code is taken first.
    return [process.exitCode ?? (await once(process, 'exit'))[0], told.includes('try once more')];
  };
  want({ ...others, 'node_modules/program': program });
  // The fake npm never creates `node_modules/program`, so each start misses it: `ci done`, then
  // `install` without a registry, then `install done`.
  for (const registry of ['', 'none', '']) expect(await outcome(registry)).toEqual([0, true]);
  want(others);
  expect(await outcome()).toEqual([0, false]);
  expect(asked()).toBe('ci done install install done ');
});

test('after an update that found no registry, the release before starts with the packages that it has', async () => {
  const { want, start, asked } = newFolder();
  expect(await once(start(), 'exit')).toEqual([0, null]);
  want({ 'node_modules/new': { version: '1.0.0' } });
  expect(await once(start('none'), 'exit')).toEqual([1, null]);
  // With the earlier lock file back, nothing is missing and npm is not asked, so the absent
  // registry doesn't matter.
  want({});
  expect(await once(start('none'), 'exit')).toEqual([0, null]);
  expect(asked()).toBe('ci done install ');
});

test('open pages keep their files for a week after the build that replaces them, however old these are', () => {
  const assets = join(mkdtempSync(join(tmpdir(), 'build-')), 'dist/client/assets');
  mkdirSync(assets, { recursive: true });
  for (const name of ['a-1.js', 'a-1.js.br', 'a-2.js', 'a-3.js']) writeFileSync(join(assets, name), '');
  const day = 24 * 60 * 60 * 1000;
  const left = [
    { built: 'a-1.js', days: 0 },
    { built: 'a-2.js', days: 30 },
    { built: 'a-2.js', days: 36 },
    { built: 'a-2.js', days: 38 },
  ].map(({ built, days }) => {
    // The third argument is the present time. `a-1.js` is replaced on day 30, stays on day 36 and
    // is gone on day 38, together with its `.br`; `a-3.js`, in neither build, goes on day 30.
    removeOldAssets(assets, new Set([built]), days * day);
    return readdirSync(assets).join(' ');
  });
  expect(left).toEqual([
    'a-1.js a-1.js.br a-2.js a-3.js',
    'a-1.js a-1.js.br a-2.js',
    'a-1.js a-1.js.br a-2.js',
    'a-2.js',
  ]);
});
