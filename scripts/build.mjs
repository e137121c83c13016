import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, rmSync, statfsSync, statSync, writeFileSync } from 'node:fs';
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';
import { removeOldAssets } from './old-assets.mjs';
import { bringToDisk } from './setup.mjs';

const sources = ['src', 'public', 'index.html', 'vite.config.ts', 'package-lock.json', 'scripts/build.mjs'];
const stamp = 'dist/sources';
const assets = 'dist/client/assets';

/** Builds client and server into dist/, unless the sources are those of the last build. */
export function buildIfChanged() {
  // A process of its own: the builders' memory goes with it, and the caller's NODE_ENV stays out of the client.
  if (!isBuilt()) execFileSync(process.execPath, [fileURLToPath(import.meta.url)], { stdio: 'inherit' });
}

/** Makes the next start build anew, for scripts that leave other files in dist/. */
export function forgetBuild() {
  rmSync(stamp, { force: true });
}

function isBuilt() {
  return existsSync(stamp) && readFileSync(stamp, 'utf8') === describeSources();
}

/** A digest of the sources' times and sizes, which stand for the contents: comparing them takes milliseconds. */
function describeSources() {
  const hash = createHash('sha1');
  const add = (/** @type {string} */ path) => {
    const { size, mtimeMs } = statSync(path);
    hash.update(`${path} ${size} ${mtimeMs}\n`);
  };
  for (const source of sources) {
    if (!existsSync(source)) continue;
    if (!statSync(source).isDirectory()) {
      add(source);
      continue;
    }
    for (const entry of readdirSync(source, { recursive: true, withFileTypes: true })) {
      if (entry.isFile() && !/\.test\.tsx?$/.test(entry.name)) add(join(entry.parentPath, entry.name));
    }
  }
  return hash.digest('hex');
}

/** Builders tell of a full disk in many ways. */
function isDiskFull() {
  const { bavail, bsize } = statfsSync('.');
  return bavail * bsize < 20_000_000;
}

async function build() {
  const started = performance.now();
  const described = describeSources();
  const wasBrokenOff = !existsSync(stamp);
  forgetBuild();
  const [vite, esbuild] = await Promise.all([import('vite'), import('esbuild')]);
  const [client, server] = await Promise.all([
    vite.build({ logLevel: 'warn' }),
    esbuild.build({
      entryPoints: ['src/server.ts'],
      outfile: 'dist/server.js',
      bundle: true,
      packages: 'external',
      platform: 'node',
      format: 'esm',
      target: 'node20',
      sourcemap: true,
      logLevel: 'warning',
      metafile: true,
    }),
  ]);
  refuseMissingPackages(Object.values(server.metafile.outputs));
  const files = [client].flat().flatMap(built => ('output' in built ? built.output : []));
  removeOldAssets(assets, new Set(files.map(({ fileName }) => basename(fileName))));
  await compressAssets({ anew: wasBrokenOff });
  bringToDisk();
  writeFileSync(stamp, described);
  console.log(`Built in ${((performance.now() - started) / 1000).toFixed(1)} s`);
}

/**
 * The server loads its packages when it runs, and some only when somebody needs them: far too late to miss one.
 * @param {import('esbuild').Metafile['outputs'][string][]} outputs
 */
function refuseMissingPackages(outputs) {
  for (const { path, external } of outputs.flatMap(({ imports }) => imports)) {
    if (external) import.meta.resolve(path);
  }
}

/**
 * The server never compresses while it serves: it sends these. A name that changes with its content is done once, unless a
 * build was broken off, which may have left half a file.
 */
async function compressAssets({ anew = false }) {
  const names = (await readdir(assets)).filter(name => /\.(js|css|svg|json|wasm)$/.test(name));
  await Promise.all(
    names.map(async name => {
      const path = join(assets, name);
      if (!anew && existsSync(`${path}.br`)) return;
      const content = await readFile(path);
      await writeFile(`${path}.gz`, await promisify(gzip)(content));
      await writeFile(`${path}.br`, await promisify(brotliCompress)(content));
    }),
  );
}

if (process.argv[1] === fileURLToPath(import.meta.url) && !isBuilt()) {
  process.env.NODE_ENV = 'production';
  await build().catch(error => {
    if (!isDiskFull()) throw error;
    console.error(
      'There is no room on the disk to build. Make room and start again: games and records are as they were.',
    );
    process.exit(1);
  });
}
