import { fork } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout } from 'node:timers/promises';
import { execArgv, program } from './server-process.mjs';
import { setUp } from './setup.mjs';

await setUp();
const { buildIfChanged } = await import('./build.mjs');
try {
  buildIfChanged();
} catch {
  // The builder has said why, in a process of its own.
  console.error('The application could not be built.');
  process.exit(1);
}

// The exit codes of a server that was told to end, or whose settings somebody has to mend. After any other end, such as
// a full disk or a fault, a new server may do better.
const ended = 0;
const refused = 1;
const longestPause = 60_000;
// Milliseconds of a run after which the next failure counts as a new one.
const goodRun = 600_000;

const isWindows = process.platform === 'win32';

/** @type {import('node:child_process').ChildProcess | undefined} */
let server;
let isStopping = false;
for (const signal of /** @type {const} */ (['SIGINT', 'SIGTERM'])) {
  process.on(signal, async () => {
    isStopping = true;
    if (!server) process.exit();
    // On Windows the system tells both processes.
    if (!isWindows) server.kill(signal);
    // A server that computes without end hears no signal.
    await setTimeout(9500);
    server?.kill('SIGKILL');
  });
}

for (let pause = 1000; ; pause = Math.min(pause * 2, longestPause)) {
  const started = Date.now();
  server = fork(program, {
    env: { NODE_ENV: 'production', ...process.env, TZ: 'UTC' },
    execArgv,
    // Otherwise a key stroke that interrupts would reach the server twice, and twice means at once.
    detached: !isWindows,
  });
  const [code, signal] = await once(server, 'exit');
  server = undefined;
  // Systems that run out of memory end the largest program, which can't say anything then.
  const why = signal === 'SIGKILL' ? ' (has the memory run out?)' : '';
  if (signal && !isStopping) console.error(`The server was ended from outside: ${signal}${why}`);
  if (isStopping || code === ended || code === refused) process.exit(code ?? 1);
  if (Date.now() - started > goodRun) pause = 1000;
  console.log(`The server starts again in ${pause / 1000} s`);
  await setTimeout(pause);
}
