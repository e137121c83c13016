// Runs all benchmarks, or those whose file names hold the word given, each in a process of its own.
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { buildIfChanged } from '../scripts/build.mjs';
import { fetchChromium, findChromium, withoutChromium } from '../scripts/programs.mjs';

const folder = new URL('.', import.meta.url);
const [word = ''] = process.argv.slice(2);

if (word.endsWith('.bench.ts')) {
  const benchmark: { default: () => Promise<string[]> } = await import(new URL(word, folder).href);
  for (const line of await benchmark.default()) console.log(line);
  // Connections and servers that a benchmark left open must not hold up the next one.
  process.exit();
}

buildIfChanged();
if (!findChromium() && !(await fetchChromium())) console.log(withoutChromium);
for (const file of readdirSync(folder)) {
  if (!file.endsWith('.bench.ts') || !file.includes(word)) continue;
  const { status } = spawnSync(process.execPath, [...process.execArgv, fileURLToPath(import.meta.url), file], {
    env: { ...process.env, TZ: 'UTC', NODE_ENV: 'production' },
    stdio: 'inherit',
  });
  if (status !== 0) process.exitCode = 1;
}
