import { fork } from 'node:child_process';
import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import { createServer } from 'node:net';
import { setTimeout } from 'node:timers/promises';
import { temporaryFolder } from '#platform/server/testing.ts';
import { execArgv, program } from '../../scripts/server-process.mjs';

export interface Server {
  url: string;
  /** The server's output so far. */
  output(): string;
  /** Ends the server as a crash or a power cut would. */
  kill(): Promise<void>;
  /** Asks the server to end and waits until it has. */
  stop(): Promise<void>;
}

export interface ServerOptions {
  /** A port of its own by default; give that of a killed server to follow it. */
  port?: number;
  /** The folder of its data; by default a new one that goes when this process ends. */
  data?: string;
  env?: Record<string, string>;
}

/** Starts the built server in a process of its own and waits until it answers. */
export async function startServer(options: ServerOptions = {}): Promise<Server> {
  const port = options.port ?? (await freePort());
  const child = fork(program, {
    execArgv,
    env: { ...process.env, TZ: 'UTC', PORT: String(port), DATA: options.data ?? temporaryFolder(), ...options.env },
    silent: true,
  });
  let output = '';
  const collect = (text: Buffer) => {
    output += text;
  };
  child.stdout?.on('data', collect);
  child.stderr?.on('data', collect);
  const ended = once(child, 'exit');
  const end = async (signal: NodeJS.Signals) => {
    child.kill(signal);
    await ended;
  };

  const url = `http://localhost:${port}`;
  for (; ; await setTimeout(50)) {
    if (child.exitCode !== null || child.signalCode !== null) throw new Error(`The server did not start:\n${output}`);
    const answer = await fetch(`${url}/health`).catch(() => undefined);
    if (answer?.ok) break;
  }
  return { url, output: () => output, kill: () => end('SIGKILL'), stop: () => end('SIGTERM') };
}

/** A port for a server that comes later, or comes back: systems give none of these to outgoing connections. */
export async function freePort(): Promise<number> {
  for (;;) {
    const port = randomInt(10_000, 30_000);
    const probe = createServer().listen(port);
    const isFree = await once(probe, 'listening').then(
      () => true,
      () => false,
    );
    probe.close();
    if (isFree) return port;
  }
}
