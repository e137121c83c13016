import { createHash } from 'node:crypto';
import { mkdir, readdir, realpath, rename, rm } from 'node:fs/promises';
import { connect, createServer, type Server } from 'node:net';
import { join, relative, resolve } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';

/**
 * Holds a folder for this process alone; fails when another one holds it.
 *
 * Whoever wants the folder shows a socket in it, and only then looks for those of others: of two who want it at once,
 * at least one sees the other. The system stops listening for a process that ends, however it ends, so that a socket
 * left behind by a crash answers nobody and counts for nothing.
 */
export async function lockFolder(folder: string): Promise<void> {
  const flagFolder = join(folder, 'lock');
  await mkdir(flagFolder, { recursive: true });
  if (process.platform === 'win32') {
    // On Windows sockets have names of their own, and each name one owner.
    const name = createHash('sha256')
      .update(await realpath(flagFolder))
      .digest('hex');
    await listen(`\\\\.\\pipe\\${name}`).catch(() => refuse(folder));
    return;
  }
  for (let tries = 1; ; tries++) {
    const flag = randomId(8);
    const socket = await raise(flagFolder, flag);
    if (!(await areOthersIn(flagFolder, flag))) return;
    await rm(join(flagFolder, flag), { force: true });
    socket.close();
    if (tries === 5) refuse(folder);
    // Two processes that start together would otherwise step back for each other again and again.
    await sleep(50 + Math.random() * 200);
  }
}

function refuse(folder: string): never {
  throw new Failure('folder-in-use', `Another server already uses the folder ${resolve(folder)}`);
}

/** Shows that the folder is taken. Nobody may find the socket before it listens: it would pass for one left behind. */
async function raise(flagFolder: string, flag: string): Promise<Server> {
  const hidden = join(flagFolder, `.${flag}`);
  const socket = await listen(shortest(hidden));
  await rename(hidden, join(flagFolder, flag));
  return socket;
}

function listen(address: string): Promise<Server> {
  return new Promise((listening, failed) => {
    const server = createServer(socket => socket.destroy()).unref();
    server.on('error', failed).listen(address, () => listening(server));
  });
}

async function areOthersIn(flagFolder: string, own: string): Promise<boolean> {
  const flags = (await readdir(flagFolder)).filter(flag => flag !== own && !flag.startsWith('.'));
  const found = await Promise.all(flags.map(flag => isListenedTo(join(flagFolder, flag))));
  for (const [i, flag] of flags.entries()) if (!found[i]) await rm(join(flagFolder, flag), { force: true });
  return found.includes(true);
}

function isListenedTo(path: string): Promise<boolean> {
  return new Promise(answer => {
    const socket = connect(shortest(path), () => {
      socket.destroy();
      answer(true);
    });
    // A socket that fails in another way may well have an owner.
    socket.on('error', ({ code }: NodeJS.ErrnoException) => answer(code !== 'ECONNREFUSED' && code !== 'ENOENT'));
  });
}

function shortest(path: string): string {
  const [short = path] = [resolve(path), relative('', path)].sort((a, b) => a.length - b.length);
  // The system cuts longer addresses off without a word.
  if (Buffer.byteLength(short) > 100)
    throw new Failure('folder-path', `The path of the data folder is too long: ${path}`);
  return short;
}
