import { performance } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import { type Allowance, threadTime, writtenMessage, writtenMessages } from '#allowances.ts';
import { customerNetworkOf } from './guesses.ts';
import { passed } from './steady-clock.ts';
import { Turns } from './turns.ts';
import { evenAfter, excessOf } from './used-allowance.ts';

/**
 * Milliseconds that count for opening a line and for unpacking a megabyte, both before any work that can be measured.
 * Unpacking also takes the threads that flush the database's files.
 */
const openingMs = 2;
const unpackingMs = 30;
/** The same for a plain request, whatever it asks for. */
const requestMs = 0.5;

/** Milliseconds of rest for one piece of work, however long it was. */
const longestRest = 3000;

/** Milliseconds of the thread that a line is expected to take when it goes on after a rest. */
const betweenLines = 20;

/** Others are here as long as they had work within so many milliseconds. */
const presence = 10_000;

/** Milliseconds of the thread after which work in many steps rests as if what follows were another piece. */
const longPiece = 100;

/** What somebody has taken of the thread, and how long it takes until that no longer counts. */
export class Balance {
  #evenAt: number;

  constructor(readonly allowance: Allowance) {
    const { atOnce, perMs, atFirst = atOnce } = allowance;
    this.#evenAt = passed() + (atOnce - atFirst) / perMs;
  }

  take(taken: number): void {
    const { atOnce, perMs } = this.allowance;
    const free = passed() + atOnce / perMs;
    const evenAt = evenAfter(this.#evenAt, passed(), taken, this.allowance);
    this.#evenAt = Math.min(evenAt, Math.max(this.#evenAt, free) + longestRest);
  }

  /** How much may be taken right now. */
  get left(): number {
    return -this.#excess * this.allowance.perMs;
  }

  /** Milliseconds until the allowance holds again. */
  get rest(): number {
    return Math.max(0, this.#excess);
  }

  get #excess(): number {
    return excessOf(this.#evenAt, passed(), 0, this.allowance);
  }

  get isEven(): boolean {
    return this.#evenAt <= passed();
  }
}

/** Whoever means harm has one network or a few, but as many accounts and lines as they like. */
class Network {
  readonly arrivals = new Balance(threadTime.arrivals);
  readonly requests = new Balance(threadTime.requests);
  readonly heavyWork = new Balance(threadTime.heavyWork);
  readonly lightWork = new Balance(threadTime.lightWork);
  /** Whose lines have taken more than their own allowance. */
  readonly heavyUsers = new Set<string | null>();
  /** Lines that wait to begin, the latest last. */
  readonly atDoor: (() => void)[] = [];

  get isEven(): boolean {
    return [this.arrivals, this.requests, this.heavyWork, this.lightWork].every(({ isEven }) => isEven);
  }
}

const mostRemembered = 1000;

/** Finds what is kept under a name, or begins it; what no longer counts is forgotten. */
function kept<T extends { isEven: boolean }>(all: Map<string, T>, name: string, begin: () => T): T {
  const known = all.get(name);
  if (known) return known;
  if (all.size >= mostRemembered) for (const [other, { isEven }] of all) if (isEven) all.delete(other);
  const fresh = begin();
  all.set(name, fresh);
  return fresh;
}

/**
 * Everything runs in one thread. Whoever keeps it busy for long rests for a multiple of that time, so that others are
 * answered as usual; as long as nobody else has work, there is no need to.
 */
export class Pace {
  #active = 0;
  #computed = 0;
  #running = 0;
  #share = 0;
  #latest?: string;
  #othersAt = Number.NEGATIVE_INFINITY;
  readonly #networks = new Map<string, Network>();
  readonly #timers = new Map<string, Balance>();
  readonly #allTimers = new Map<string, Balance>();
  readonly #messages = new Map<string, Balance>();
  readonly #turns = new Turns();

  network(name: string): Network {
    return kept(this.#networks, name, () => new Network());
  }

  /**
   * Milliseconds by which another timer comes later at least: those that start each other without end would leave no time
   * for others.
   */
  restOfTimers(groupId: string): number {
    return this.#timers.get(groupId)?.rest ?? 0;
  }

  /** Customers whose timers wait, those of all their groups together. */
  get restingCustomers(): string[] {
    return [...this.#allTimers].filter(([, { rest }]) => rest > 0).map(([customer]) => customer);
  }

  /** A timer has ended and taken so much of the thread. */
  timerEnded(groupId: string, customer: string | null, taken: number): void {
    kept(this.#timers, groupId, () => new Balance(threadTime.timersOfGroup)).take(taken);
    if (customer) kept(this.#allTimers, customer, () => new Balance(threadTime.timersOfCustomer)).take(taken);
  }

  /** Ends when one more line from this address may begin. */
  async welcome(address: string): Promise<void> {
    const name = customerNetworkOf(address);
    this.isHere(name);
    const network = this.network(name);
    network.arrivals.take(openingMs);
    if (this.isAlone || (!network.arrivals.rest && !network.atDoor.length)) return;
    await new Promise<void>(begin => {
      if (network.atDoor.push(begin) === 1) void this.#letIn(network);
    });
  }

  /**
   * One after another, the latest first: whoever keeps hundreds of lines waiting at the same address waits for them, and
   * those who have just come don't.
   */
  async #letIn({ arrivals, atDoor }: Network): Promise<void> {
    while (atDoor.length) {
      if (!this.isAlone) await sleep(inLine(arrivals));
      atDoor.pop()?.();
    }
  }

  /** Ends when one more plain request from this address may be looked at. Few of them, as of a monitor, are no work. */
  async hear(address: string): Promise<void> {
    const name = customerNetworkOf(address);
    const { requests } = this.network(name);
    requests.take(requestMs);
    if (!requests.rest) return;
    this.isHere(name);
    if (!this.isAlone) await sleep(requests.rest);
  }

  /** Does one thing after the other for each, with a rest between them where they take long. */
  inTurn<T>(who: string, address: string, userId: string | null, work: () => Promise<T>): Promise<T> {
    return this.#turns.take(who, async () => {
      const line = new Line(this, address);
      await sleep(line.rest(userId));
      const { end } = line.begin();
      return work().finally(() => end(userId));
    });
  }

  /** Milliseconds for which a message of this login has to wait: each longer than the one before it; a long one is many. */
  restOfWriter(login: string, letters = 0): number {
    const balance = kept(this.#messages, login, () => new Balance(writtenMessages));
    balance.take(Math.max(1, letters / writtenMessage));
    return balance.rest;
  }

  /** Whether all work of late was that of one network. */
  get isAlone(): boolean {
    return passed() - this.#othersAt > presence;
  }

  isHere(network: string): void {
    if (this.#latest !== undefined && this.#latest !== network) this.#othersAt = passed();
    this.#latest = network;
  }

  /** Begins a piece of work, and tells how many milliseconds of the thread it has taken. */
  measure(): { taken(): number; end(): number } {
    this.#advance();
    this.#running++;
    const before = this.#share;
    const taken = () => {
      this.#advance();
      return this.#share - before;
    };
    return {
      taken,
      end: () => {
        const all = taken();
        this.#running--;
        return all;
      },
    };
  }

  /** What runs side by side shares the time in which the thread was busy. */
  #advance(): void {
    const { active } = performance.eventLoopUtilization();
    const { user, system } = process.cpuUsage();
    const computed = (user + system) / 1000;
    // On a crowded machine the thread is busy waiting for a processor, which is nobody's doing here. The processor's own
    // time holds that of the other threads.
    const taken = Math.min(active - this.#active, computed - this.#computed);
    if (this.#running) this.#share += taken / this.#running;
    this.#active = active;
    this.#computed = computed;
  }
}

/** Gives the rest that is due. Those who rest at the same time go on one after another. */
function inLine(balance: Balance): number {
  const { rest } = balance;
  if (rest) balance.take(betweenLines);
  return rest;
}

export interface PieceOfWork {
  isLong(): boolean;
  end(userId: string | null): void;
}

/** One client's connection, and what it has taken of the thread. */
export class Line {
  readonly #own = new Balance(threadTime.connection);
  readonly #network: string;

  constructor(
    readonly pace: Pace,
    address: string,
    /** Milliseconds of the thread for which it has waited already. */
    private paid = 0,
  ) {
    this.#network = customerNetworkOf(address);
  }

  /** One that was welcome, and so has waited to open its page. */
  static welcome(pace: Pace, address: string): Line {
    return new Line(pace, address, threadTime.connection.atFirst);
  }

  begin(): PieceOfWork {
    this.pace.isHere(this.#network);
    const { taken, end } = this.pace.measure();
    return { isLong: () => taken() > longPiece, end: userId => this.#take(end(), userId) };
  }

  /** A message has been unpacked. */
  received(bytes: number, userId: string | null): void {
    this.#take((bytes / 1_000_000) * unpackingMs, userId);
  }

  /** Gives the milliseconds for which nothing more is done for this client. */
  rest(userId: string | null): number {
    if (this.pace.isAlone) return 0;
    const { arrivals, lightWork, heavyWork, heavyUsers } = this.pace.network(this.#network);
    if (this.#isModest) return inLine(lightWork);
    // A new line is no way around the rest.
    if (this.#own.left > 0 && !heavyUsers.has(userId)) return this.paid > 0 ? 0 : arrivals.rest;
    return inLine(heavyWork);
  }

  #take(taken: number, userId: string | null): void {
    const { arrivals, lightWork, heavyWork, heavyUsers } = this.pace.network(this.#network);
    this.#own.take(taken);
    this.paid -= taken;
    if (this.#isModest) return lightWork.take(taken);
    if (this.#own.left > 0) return arrivals.take(taken);
    if (heavyWork.isEven) heavyUsers.clear();
    heavyWork.take(taken);
    heavyUsers.add(userId);
  }

  /** It has been here for a while and never taken much. */
  get #isModest(): boolean {
    return this.#own.left > threadTime.connection.atFirst;
  }
}
