import { Failure, type Wait } from '#platform/shared/failures.ts';
import { LastUsed } from './last-used.ts';
import { serverPart } from './parts.ts';
import { serverRunning } from './running.ts';
import type { Server } from './server.ts';
import { passed } from './steady-clock.ts';

/** What is guessed at (an account, a team; absent when it could be any), and from which address. */
export interface Guess {
  at?: string;
  from: string;
  /** How many wrong guesses one network may make at once, where the usual number would be too many. */
  most?: number;
  /** Somebody has got it right from this network before: what others guess elsewhere doesn't lock it out. */
  isKnown?: boolean;
}

/**
 * How many wrong guesses may come at once; then one more each minute. A mobile network shows a whole group under one
 * address, and strangers must not lock an account for its owner: only both together are a narrow measure.
 */
const limits = { both: 20, at: 100, from: 300 };
/** A customer of IPv6 often has thousands of networks. Together they may send this many times the number of one. */
const wideShare = 5;
const minute = 60_000;

/** More names than this are somebody's flood; the oldest are forgotten. */
const mostCounts = 100_000;

/** The counts stay out of the database: a refused call rolls its transaction back, and its guess must still count. */
class Counts {
  readonly #byCounter = new LastUsed<{ wrong: number; at: number }>(mostCounts / 2);

  add(counter: string): void {
    const wrong = this.wrong(counter) + 1;
    this.#byCounter.set(counter, { wrong, at: passed() });
  }

  wrong(counter: string): number {
    const count = this.#byCounter.get(counter);
    return count ? Math.max(0, count.wrong - (passed() - count.at) / minute) : 0;
  }
}

const counts = new WeakMap<Server, Counts>();

serverPart({
  name: 'guesses',
  start(server) {
    const own = new Counts();
    counts.set(server, own);
    // Instances that share a database share what they count.
    server.bus.hear<string[]>('wrong guess', guesses => {
      for (const counter of guesses.flatMap(({ payload }) => payload)) own.add(counter);
    });
  },
});

/**
 * Runs a check of something that people try to guess: a password, a code, a PIN. A check that fails with a refusal was
 * a wrong guess; after too many of them all are refused unseen. A check that has to wait for its turn calls `goOn` then:
 * it fails when too many others have turned out wrong meanwhile.
 */
export async function limitGuesses<T>(kind: string, guess: Guess, check: (goOn: () => void) => Promise<T>): Promise<T> {
  const { server } = serverRunning();
  const own = countsOf(server);
  const { at, isKnown, most = limits.from } = guess;
  const counters = countersFrom(kind, guess.from, most);
  if (at !== undefined) counters.push([counterOf(kind, networkOf(guess.from), at), limits.both]);
  if (at !== undefined && !isKnown) counters.push([counterOf(kind, '', at), limits.at]);
  const refuseTooMany = () => refuseAbove(own, counters);
  refuseTooMany();
  try {
    const result = await check(refuseTooMany);
    // Many guesses may have started at once, before the first was counted.
    refuseTooMany();
    return result;
  } catch (error) {
    if (error instanceof Failure && error.code !== 429) {
      refuseTooMany();
      count(server, ...counters.map(([counter]) => counter));
    }
    throw error;
  }
}

/**
 * For what the server makes at much cost for people whom it doesn't know: one network may ask for so many at once, then
 * for one more each minute.
 */
export function limitStrangers(kind: string, from: string, most: number): void {
  const { server } = serverRunning();
  const counters = countersFrom(kind, from, most);
  refuseAbove(countsOf(server), counters);
  count(server, ...counters.map(([counter]) => counter));
}

function refuseAbove(own: Counts, counters: readonly (readonly [counter: string, limit: number])[]): void {
  // Each minute makes up for one wrong guess. The next one may come when that brings it below the limit.
  const minutes = Math.max(...counters.map(([counter, limit]) => own.wrong(counter) + 1 - limit));
  if (minutes <= 0) return;
  const details: Wait = { secondsToWait: Math.ceil(minutes * 60) };
  throw new Failure(429, 'Too many attempts. Please try again in a few minutes.', details);
}

function countsOf(server: Server): Counts {
  const own = counts.get(server);
  if (!own) throw new Error('This server counts no guesses.');
  return own;
}

function count(server: Server, ...counters: string[]): void {
  for (const counter of counters) countsOf(server).add(counter);
  // Not part of the call's transaction, which a wrong guess rolls back. Nobody waits for it: that transaction may hold the
  // last free connection to the database.
  server.runAside(() => server.bus.tell('wrong guess', counters));
}

const counterOf = (...parts: string[]) => JSON.stringify(parts);

function countersFrom(kind: string, address: string, most: number): [counter: string, limit: number][] {
  const network = networkOf(address);
  const wide = wideNetworkOf(network);
  return [
    [counterOf(kind, network), most],
    ...(wide ? [[counterOf(kind, wide), most * wideShare] as [string, number]] : []),
  ];
}

const wideNetworkOf = (network: string): string | undefined =>
  network.includes(':') ? network.split(':').slice(0, 3).join(':') : undefined;

/** All networks that may be one customer's: together they take no more of the server than one does. */
export function customerNetworkOf(address: string): string {
  const network = networkOf(address);
  return wideNetworkOf(network) ?? network;
}

/** Whoever has one address of IPv6 has as many as they like: the first half names the network. */
export function networkOf(address: string): string {
  if (!address.includes(':')) return address;
  const [start = '', end] = address.split('::');
  const first = start.split(':').filter(Boolean);
  const last = end?.split(':').filter(Boolean) ?? [];
  const between = Array<string>(Math.max(0, 8 - first.length - last.length)).fill('0');
  return [...first, ...between, ...last].slice(0, 4).join(':');
}
