import { fork } from 'node:child_process';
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
  for (const deadline = Date.now() + 30_000; ; await setTimeout(50)) {
    if (child.exitCode !== null || child.signalCode !== null || Date.now() > deadline) {
      await end('SIGKILL');
      throw new Error(`The server did not start:\n${output}`);
    }
    const answer = await fetch(`${url}/health`).catch(() => undefined);
    if (answer?.ok) break;
  }
  return { url, output: () => output, kill: () => end('SIGKILL'), stop: () => end('SIGTERM') };
}

export async function freePort(): Promise<number> {
  const probe = createServer().listen(0);
  await once(probe, 'listening');
  const address = probe.address();
  probe.close();
  if (!address || typeof address === 'string') throw new Error('No port was given.');
  return address.port;
}
