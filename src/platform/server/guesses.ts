import { type Allowance, wideShare, wrongGuesses } from '#allowances.ts';
import { Failure } from '#platform/shared/failures.ts';
import { GuessQueue, serverEnds, tooManyAttempts } from './guess-queue.ts';
import { LastUsed } from './last-used.ts';
import { serverRunning } from './running.ts';
import type { Server } from './server.ts';
import { serverPart } from './server-parts.ts';
import { passed } from './steady-clock.ts';
import { evenAfter, excessOf } from './used-allowance.ts';

/** What is guessed at (an account, a team; absent when it could be any), and from which address. */
export interface Guess {
  at?: string;
  from: string;
  /** What one network may guess wrong, where the usual allowance doesn't fit. */
  allowance?: Allowance;
  /** Somebody has guessed right from this network before: wrong guesses elsewhere don't lock it out. */
  isKnown?: boolean;
  /** Whoever has many addresses guesses no further with each of them: all new networks together have an end. */
  endsForAll?: boolean;
  /** After too many wrong guesses the next one waits for its turn instead of being refused. */
  waiting?: Waiting;
}

interface Waiting {
  /** Tells phones apart: who has guessed least goes first. */
  phone: string;
  /** Lets the connection's next call start, before the guess waits long. */
  letNextStart(): void;
  /** Waits without being taken for work. */
  idle(turn: Promise<void>): Promise<void>;
}

/** Counted names: more than this are somebody's flood, and the oldest are forgotten. */
const mostCounts = 100_000;
/** Milliseconds for which a wrong guess of a phone sets it behind others that wait: slow guessers come last, too. */
const rememberedOfPhone = 60 * 60_000;

/** What may be guessed wrong under one name. */
interface Limit extends Allowance {
  counter: string;
  /** Another limit: above this one a guess is refused only where it is above that one, too. */
  unless?: Limit;
}

/** The counts stay out of the database: a refused call rolls its transaction back, and its guess must still count. */
class Counts {
  readonly #byCounter = new LastUsed<{ evenAt: number; at: number }>(mostCounts / 2);

  add({ counter, perMs }: Pick<Limit, 'counter' | 'perMs'>): void {
    const { evenAt } = this.#of(counter);
    this.#byCounter.set(counter, { evenAt: evenAfter(evenAt, passed(), 1, { perMs }), at: passed() });
  }

  /** How long it takes until none of the wrong guesses counts any more. */
  used(counter: string, now: number): number {
    return Math.max(0, this.#of(counter).evenAt - now);
  }

  /** Milliseconds until one more guess may come. */
  rest(limit: Limit, now = passed()): number {
    const { evenAt, at } = this.#of(limit.counter);
    const excess = excessOf(evenAt, now, 1, limit);
    // An excess of less than a millisecond comes from adding up.
    if (excess < 1) return 0;
    if (limit.slowsWithin) return Math.max(0, Math.min(1 / limit.perMs, excess / limit.slowsWithin) - (now - at));
    return limit.unless ? Math.min(excess, this.rest(limit.unless, now)) : excess;
  }

  longestRest = (all: readonly Limit[], now = passed()): number => Math.max(...all.map(limit => this.rest(limit, now)));

  #of(counter: string) {
    return this.#byCounter.get(counter) ?? { evenAt: Number.NEGATIVE_INFINITY, at: Number.NEGATIVE_INFINITY };
  }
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
    server.bus.hear<Parameters<Counts['add']>[0][]>('wrong guesses', guesses => {
      for (const wrong of guesses.flatMap(({ payload }) => payload)) own.add(wrong);
    });
  },
  stop(server) {
    for (const queue of queues.get(server)?.values() ?? []) queue.close();
    queues.delete(server);
  },
});

/**
 * Runs a check of something that people try to guess: a password, a code, a PIN. A check that fails with a refusal was
 * a wrong guess; after too many of them all are refused unseen, or wait. A check that has to wait for its turn calls
 * `goOn` then: it fails when too many others have turned out wrong meanwhile.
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

function limitsOf(kind: string, guess: Guess): Limit[] {
  const { at, from, allowance = wrongGuesses.ofNetwork, isKnown, endsForAll, waiting } = guess;
  const network = customerNetworkOf(from);
  const narrow = at === undefined ? [] : [{ counter: counterOf(kind, network, at), ...wrongGuesses.ofNetworkAtTarget }];
  // A known network is locked out neither by guesses from elsewhere nor by those of its neighbours at other accounts.
  if (isKnown && narrow.length) return narrow;
  const all = limitsFrom(kind, from, allowance);
  if (at === undefined) return all;
  const atTarget = { counter: counterOf(kind, '', at), ...wrongGuesses.atTarget };
  // A phone that waits for one target, such as a team of a school, doesn't also wait for who guesses at others there.
  if (waiting) return [...narrow, atTarget];
  const unless = { counter: counterOf(kind, network, at, 'own'), ...wrongGuesses.ofNewNetwork };
  const newNetworks = endsForAll ? [{ counter: counterOf(kind, 'new', at), ...wrongGuesses.ofNewNetworks }] : [];
  return [...all, ...narrow, { ...atTarget, unless }, ...newNetworks];
}

/** Checks one guess after another: the right one only waits, however many wrong ones come from the same network. */
function guessInTurn<T>(server: Server, kind: string, guess: Guess, waiting: Waiting, check: () => Promise<T>) {
  const own = countsOf(server);
  const all = limitsOf(kind, guess);
  const phone = { counter: counterOf(kind, 'phone', waiting.phone), atOnce: 1, perMs: 1 / rememberedOfPhone };
  const rest = (now?: number) => own.longestRest(all, now);
  if (rest()) waiting.letNextStart();
  const name = counterOf(kind, guess.at ?? customerNetworkOf(guess.from));
  const open = queues.get(server);
  if (!open) throw serverEnds();
  const queue = open.get(name) ?? new GuessQueue(() => open.delete(name));
  open.set(name, queue);
  const [ofNetwork = phone] = all;
  const tried = (now: number) => [own.used(ofNetwork.counter, now), own.used(phone.counter, now)] as const;
  const turn = { rest, tried, idle: waiting.idle };
  return queue.take(turn, async () => {
    try {
      return await check();
    } catch (error) {
      if (isWrongGuess(error)) count(server, [...all, phone]);
      throw error;
    }
  });
}

/** Limits how much one network may ask for of what the server makes at much cost for people whom it doesn't know. */
export function limitStrangers(kind: string, from: string, allowance: Allowance): void {
  take(limitsFrom(kind, from, allowance));
}

/** Limits how much there may be of something for one name, such as the address to which mails go. */
export function limitNamed(kind: string, name: string, allowance: Allowance): void {
  take([{ counter: counterOf(kind, name), ...allowance }]);
}

function take(all: readonly Limit[]): void {
  const { server } = serverRunning();
  refuseAbove(countsOf(server), all);
  count(server, all);
}

function refuseAbove(own: Counts, all: readonly Limit[]): void {
  const rest = own.longestRest(all);
  if (rest > 0) throw tooManyAttempts(rest);
}

function countsOf(server: Server): Counts {
  const own = counts.get(server);
  if (!own) throw new Error('This server counts no guesses.');
  return own;
}

function count(server: Server, all: readonly Limit[]): void {
  const wrong = all.flatMap(limit => (limit.unless ? [limit, limit.unless] : [limit]));
  const added = wrong.map(({ counter, perMs }) => ({ counter, perMs }));
  for (const one of added) countsOf(server).add(one);
  // The count is not part of the call's transaction, which a wrong guess rolls back. Nobody waits for it: that
  // transaction may hold the last free connection to the database.
  server.runAside(() => server.bus.tell('wrong guesses', added));
}

const counterOf = (...parts: string[]) => JSON.stringify(parts);

function limitsFrom(kind: string, address: string, allowance: Allowance): Limit[] {
  const network = networkOf(address);
  const wide = wideNetworkOf(network);
  return [
    { counter: counterOf(kind, network), ...allowance },
    ...(wide ? [{ counter: counterOf(kind, wide), ...allowance, atOnce: allowance.atOnce * wideShare }] : []),
  ];
}

const wideNetworkOf = (network: string): string | undefined =>
  network.includes(':') ? network.split(':').slice(0, 3).join(':') : undefined;

/** Names all networks that one customer of IPv6 may have: together they take no more of the server than one does. */
export function customerNetworkOf(address: string): string {
  const network = networkOf(address);
  return wideNetworkOf(network) ?? network;
}

/** Names the network of an address. Whoever has one address of IPv6 has many: their first half names the network. */
function networkOf(address: string): string {
  if (!address.includes(':')) return address;
  const [start = '', end] = address.split('::');
  const first = start.split(':').filter(Boolean);
  const last = end?.split(':').filter(Boolean) ?? [];
  const between = Array<string>(Math.max(0, 8 - first.length - last.length)).fill('0');
  return [...first, ...between, ...last].slice(0, 4).join(':');
}
