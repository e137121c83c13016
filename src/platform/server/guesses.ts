import { Failure } from '#platform/shared/failures.ts';
import { GuessQueue, serverEnds, tooManyAttempts } from './guess-queue.ts';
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
  /** After too many wrong guesses the next one waits for its turn instead of being refused. */
  waiting?: Waiting;
}

interface Waiting {
  /** Tells phones apart: who has guessed least goes first. */
  phone: string;
  /** After how many seconds one more may come, and after how many more wrong ones it is so long: a minute at once. */
  slowdown?: { seconds: number; within: number };
  /** Runs before it waits long. */
  letNextStart(): void;
  /** Waits without being taken for work. */
  idle(turn: Promise<void>): Promise<void>;
}

/**
 * How many wrong guesses may come at once; then one more each minute. A mobile network shows a whole group under one
 * address, and strangers must not lock an account for its owner: only both together are a narrow measure.
 */
const limits = { both: 20, at: 100, from: 300 };
/** What a network has of its own at an account at which others have guessed too often: its owner may be on the way. */
const ownShare = { most: 5, minutes: 60 };
/** A customer of IPv6 often has thousands of networks. Together they may send this many times the number of one. */
const wideShare = 5;
const minute = 60_000;

/** More names than this are somebody's flood; the oldest are forgotten. */
const mostCounts = 100_000;

/** So many wrong guesses may come at once, and each counts for so many minutes. */
interface Limit {
  counter: string;
  most: number;
  minutes: number;
  /** The rest grows to its full length with so many more wrong guesses. */
  within?: number;
  /** Another one that needs to hold only where this one doesn't. */
  unless?: Limit;
}

/** The counts stay out of the database: a refused call rolls its transaction back, and its guess must still count. */
class Counts {
  readonly #byCounter = new LastUsed<{ minutes: number; at: number }>(mostCounts / 2);

  add(counter: string, minutes: number): void {
    this.#byCounter.set(counter, { minutes: this.minutes(counter) + minutes, at: passed() });
  }

  /** How long it takes until none of the wrong guesses counts any more. */
  minutes(counter: string): number {
    const count = this.#byCounter.get(counter);
    return count ? Math.max(0, count.minutes - this.#minutesSince(counter)) : 0;
  }

  /** Minutes until one more guess may come. */
  rest({ counter, most, minutes, within, unless }: Limit): number {
    const excess = this.minutes(counter) + minutes - most * minutes;
    if (excess <= 0) return 0;
    if (within) return Math.max(0, Math.min(minutes, excess / within) - this.#minutesSince(counter));
    return unless ? Math.min(excess, this.rest(unless)) : excess;
  }

  #minutesSince(counter: string): number {
    return (passed() - (this.#byCounter.get(counter)?.at ?? Number.NEGATIVE_INFINITY)) / minute;
  }

  longestRest = (all: readonly Limit[]): number => Math.max(...all.map(limit => this.rest(limit)));
}

const counts = new WeakMap<Server, Counts>();
const queues = new WeakMap<Server, Map<string, GuessQueue>>();

serverPart({
  name: 'guesses',
  start(server) {
    const own = new Counts();
    counts.set(server, own);
    queues.set(server, new Map());
    // Instances that share a database share what they count.
    server.bus.hear<[counter: string, minutes: number][]>('wrong guesses', guesses => {
      for (const [counter, minutes] of guesses.flatMap(({ payload }) => payload)) own.add(counter, minutes);
    });
  },
  stop(server) {
    for (const queue of queues.get(server)?.values() ?? []) queue.close();
    queues.delete(server);
  },
});

/**
 * Runs a check of something that people try to guess: a password, a code, a PIN. A check that fails with a refusal was
 * a wrong guess; after too many of them all are refused unseen, or wait. A check that has to wait for its turn calls `goOn`
 * then: it fails when too many others have turned out wrong meanwhile.
 */
export async function limitGuesses<T>(kind: string, guess: Guess, check: (goOn: () => void) => Promise<T>): Promise<T> {
  const { server } = serverRunning();
  if (guess.waiting) return guessInTurn(server, kind, guess, guess.waiting, () => check(() => {}));
  const own = countsOf(server);
  const all = limitsOf(kind, guess);
  const refuseTooMany = () => refuseAbove(own, all);
  refuseTooMany();
  try {
    const result = await check(refuseTooMany);
    // Many guesses may have started at once, before the first was counted.
    refuseTooMany();
    return result;
  } catch (error) {
    if (isWrongGuess(error)) {
      refuseTooMany();
      count(server, all);
    }
    throw error;
  }
}

const isWrongGuess = (error: unknown) => error instanceof Failure && error.code !== 429;

function limitsOf(kind: string, { at, from, most = limits.from, isKnown, waiting }: Guess): Limit[] {
  const { seconds = 60, within } = waiting?.slowdown ?? {};
  const minutes = seconds / 60;
  const network = customerNetworkOf(from);
  const narrow = at === undefined ? [] : [{ counter: counterOf(kind, network, at), most: limits.both, minutes }];
  // Neither does what somebody beside them guesses at other accounts.
  if (isKnown && narrow.length) return narrow;
  const all: Limit[] = limitsFrom(kind, from, most, minutes).map(limit => ({ ...limit, within }));
  if (at === undefined) return all;
  const unless = waiting ? undefined : { counter: counterOf(kind, network, at, 'own'), ...ownShare };
  return [...all, ...narrow, { counter: counterOf(kind, '', at), most: limits.at, minutes, unless }];
}

/** One guess after another: the right one only waits, however many wrong ones come from the same network. */
function guessInTurn<T>(server: Server, kind: string, guess: Guess, waiting: Waiting, check: () => Promise<T>) {
  const own = countsOf(server);
  const all = limitsOf(kind, guess);
  const phone = { counter: counterOf(kind, 'phone', waiting.phone), most: 0, minutes: 1 };
  const rest = () => own.longestRest(all);
  if (rest()) waiting.letNextStart();
  const name = counterOf(kind, guess.at ?? customerNetworkOf(guess.from));
  const open = queues.get(server);
  if (!open) throw serverEnds();
  const queue = open.get(name) ?? new GuessQueue(() => open.delete(name));
  open.set(name, queue);
  const turn = { rest, tried: () => own.minutes(phone.counter), idle: waiting.idle };
  return queue.take(turn, async () => {
    try {
      return await check();
    } catch (error) {
      if (isWrongGuess(error)) count(server, [...all, phone]);
      throw error;
    }
  });
}

/**
 * For what the server makes at much cost for people whom it doesn't know: one network may ask for so many at once, then
 * for one more each minute.
 */
export function limitStrangers(kind: string, from: string, most: number): void {
  const { server } = serverRunning();
  const all = limitsFrom(kind, from, most);
  refuseAbove(countsOf(server), all);
  count(server, all);
}

function refuseAbove(own: Counts, all: readonly Limit[]): void {
  const minutes = own.longestRest(all);
  if (minutes > 0) throw tooManyAttempts(minutes);
}

function countsOf(server: Server): Counts {
  const own = counts.get(server);
  if (!own) throw new Error('This server counts no guesses.');
  return own;
}

function count(server: Server, all: readonly Limit[]): void {
  const wrong = all.flatMap(limit => (limit.unless ? [limit, limit.unless] : [limit]));
  const added = wrong.map(({ counter, minutes }) => [counter, minutes] as const);
  for (const [counter, minutes] of added) countsOf(server).add(counter, minutes);
  // Not part of the call's transaction, which a wrong guess rolls back. Nobody waits for it: that transaction may hold the
  // last free connection to the database.
  server.runAside(() => server.bus.tell('wrong guesses', added));
}

const counterOf = (...parts: string[]) => JSON.stringify(parts);

function limitsFrom(kind: string, address: string, most: number, minutes = 1): Limit[] {
  const network = networkOf(address);
  const wide = wideNetworkOf(network);
  return [
    { counter: counterOf(kind, network), most, minutes },
    ...(wide ? [{ counter: counterOf(kind, wide), most: most * wideShare, minutes }] : []),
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
