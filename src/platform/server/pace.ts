import { performance } from 'node:perf_hooks';
import { setImmediate as nextRound, setTimeout as sleep } from 'node:timers/promises';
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
/** Milliseconds that count for a plain request, whatever it asks for. */
const requestMs = 0.5;
/**
 * Each round of the event loop lets one plain request of a network begin, and two when it takes more than so many
 * milliseconds: more of them would hold others up when their own network's lines fill the rounds.
 */
const longRoundMs = 2;
/** Rounds between the requests of a network whose lines rest, as they have taken much. */
const roundsBesideRest = 4;

/** Milliseconds of rest for one piece of work, however long it was. */
const longestRest = 3000;

/** Milliseconds of the thread that a line is expected to take when it goes on after a rest. */
const betweenLines = 20;

/** Milliseconds after its last work for which a network counts as present. */
const presence = 10_000;

/** Milliseconds of the thread after which work in many steps rests as if what follows were another piece. */
const longPiece = 100;

/** How much of an allowance somebody has taken, and how long it takes until that no longer counts. */
class Balance {
  #evenAt: number;

  constructor(readonly allowance: Allowance) {
    const { atOnce, perMs, atFirst = atOnce } = allowance;
    this.#evenAt = passed() + (atOnce - atFirst) / perMs;
  }

  /** `isAlone`: whatever somebody takes while nobody else is here leaves one longest rest at most when others come. */
  take(taken: number, isAlone = false): void {
    const { atOnce, perMs } = this.allowance;
    const free = passed() + atOnce / perMs;
    const evenAt = evenAfter(this.#evenAt, passed(), taken, this.allowance);
    this.#evenAt = Math.min(evenAt, (isAlone ? free : Math.max(this.#evenAt, free)) + longestRest);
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

/** All that one network has taken: whoever means harm has few networks, but as many accounts and lines as they like. */
class Network {
  readonly arrivals = new Balance(threadTime.arrivals);
  readonly requests = new Balance(threadTime.requests);
  readonly requestsBesideLines = new Balance(threadTime.requestsBesideLines);
  readonly heavyWork = new Balance(threadTime.heavyWork);
  readonly lightWork = new Balance(threadTime.lightWork);
  /** Users whose lines have taken more than their own allowance. */
  readonly heavyUsers = new Set<string | null>();
  /** Lines that wait to begin, the latest last. */
  readonly atDoor: (() => void)[] = [];
  /** Plain requests that wait for their turn. */
  readonly #asking: (() => void)[] = [];

  /**
   * Ends when a plain request may begin: one by one, so that others come between. Beside long work two begin together,
   * or a crowd would wait for minutes.
   */
  turnOfRequest(): Promise<void> {
    return new Promise(begin => {
      if (this.#asking.push(begin) === 1) void this.#giveTurns();
    });
  }

  async #giveTurns(): Promise<void> {
    while (this.#asking.length) {
      const before = performance.now();
      const isResting = this.heavyWork.rest > 0;
      for (let rounds = isResting ? roundsBesideRest : 1; rounds > 0; rounds--) await nextRound();
      const isLong = !isResting && performance.now() - before >= longRoundMs;
      for (const begin of this.#asking.splice(0, isLong ? 2 : 1)) begin();
    }
  }

  get isEven(): boolean {
    const all = [this.arrivals, this.requests, this.requestsBesideLines, this.heavyWork, this.lightWork];
    return all.every(({ isEven }) => isEven);
  }
}

const mostRemembered = 1000;

/** The balance or network under this name, begun when there is none. Those that no longer count are forgotten. */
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
   * Milliseconds for which a group's next timer has to wait: timers that start each other without end would leave no
   * time for others.
   */
  restOfTimers(groupId: string): number {
    return this.#timers.get(groupId)?.rest ?? 0;
  }

  /** Customers whose timers wait, those of all their groups together. */
  get restingCustomers(): string[] {
    return [...this.#allTimers].filter(([, { rest }]) => rest > 0).map(([customer]) => customer);
  }

  /** Counts the time of the thread that a group's timer has taken. */
  timerEnded(groupId: string, customer: string | null, taken: number): void {
    kept(this.#timers, groupId, () => new Balance(threadTime.timersOfGroup)).take(taken);
    if (customer) kept(this.#allTimers, customer, () => new Balance(threadTime.timersOfCustomer)).take(taken);
  }

  /** Ends when one more line from this address may begin. */
  async welcome(address: string): Promise<void> {
    const name = customerNetworkOf(address);
    this.isHere(name);
    const network = this.network(name);
    network.arrivals.take(openingMs, this.isAlone);
    if (this.isAlone || (!network.arrivals.rest && !network.atDoor.length)) return;
    await new Promise<void>(begin => {
      if (network.atDoor.push(begin) === 1) void this.#letIn(network);
    });
  }

  /**
   * Lets lines in one after another, the latest first: whoever keeps hundreds of lines waiting at the same address
   * waits for them, and those who have just come don't.
   */
  async #letIn({ arrivals, atDoor }: Network): Promise<void> {
    while (atDoor.length) {
      if (!this.isAlone) await sleep(inLine(arrivals));
      atDoor.pop()?.();
    }
  }

  /**
   * Ends when one more plain request from this address may be looked at. Few requests, as of a monitor, are no work.
   */
  async hear(address: string): Promise<void> {
    const name = customerNetworkOf(address);
    const network = this.network(name);
    const { requests, requestsBesideLines } = network;
    requests.take(requestMs, this.isAlone);
    requestsBesideLines.take(requestMs, this.isAlone);
    const rest = Math.max(requests.rest, requestsBesideLines.rest);
    if (rest) this.isHere(name);
    if (rest && !this.isAlone) await sleep(rest);
    await network.turnOfRequest();
  }

  /** Runs the work of each caller one piece after the other, with a rest between them where they take long. */
  inTurn<T>(who: string, address: string, userId: string | null, work: () => Promise<T>): Promise<T> {
    return this.#turns.take(who, async () => {
      const line = new Line(this, address);
      await sleep(line.rest(userId));
      const { end } = line.begin();
      return work().finally(() => end(userId));
    });
  }

  /**
   * Milliseconds for which a message of this login waits: each longer than the one before it; a long one counts as
   * many.
   */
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

  /** Shares the time in which the thread was busy among the pieces of work that run side by side. */
  #advance(): void {
    const { active } = performance.eventLoopUtilization();
    const { user, system } = process.cpuUsage();
    const computed = (user + system) / 1000;
    // On a crowded machine the thread is busy waiting for a processor, which is no caller's doing. The processor's own
    // time holds that of the other threads, so the lesser of the two counts.
    const taken = Math.min(active - this.#active, computed - this.#computed);
    if (this.#running) this.#share += taken / this.#running;
    this.#active = active;
    this.#computed = computed;
  }
}

/** Gives the rest that is due. Lines that rest at the same time go on one after another. */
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

  /** The line of a client that has waited until it was welcome, and so may open its page. */
  static welcome(pace: Pace, address: string): Line {
    return new Line(pace, address, threadTime.connection.atFirst);
  }

  begin(): PieceOfWork {
    this.pace.isHere(this.#network);
    const { taken, end } = this.pace.measure();
    return { isLong: () => taken() > longPiece, end: userId => this.#take(end(), userId) };
  }

  /** Counts a message of the client that has been unpacked. */
  received(bytes: number, userId: string | null): void {
    this.#take((bytes / 1_000_000) * unpackingMs, userId);
  }

  /** Milliseconds for which nothing more is done for this client. */
  rest(userId: string | null): number {
    if (this.pace.isAlone) return 0;
    const { arrivals, lightWork, heavyWork, heavyUsers } = this.pace.network(this.#network);
    if (this.#isModest) return inLine(lightWork);
    // Who has to rest can't get around that by a new line.
    if (this.#own.left > 0 && !heavyUsers.has(userId)) return this.paid > 0 ? 0 : arrivals.rest;
    return inLine(heavyWork);
  }

  #take(taken: number, userId: string | null): void {
    const { isAlone } = this.pace;
    const { arrivals, requestsBesideLines, lightWork, heavyWork, heavyUsers } = this.pace.network(this.#network);
    this.#own.take(taken, isAlone);
    this.paid -= taken;
    if (this.#isModest) {
      requestsBesideLines.take(taken, isAlone);
      return lightWork.take(taken, isAlone);
    }
    if (this.#own.left > 0) return arrivals.take(taken, isAlone);
    if (heavyWork.isEven) heavyUsers.clear();
    heavyWork.take(taken, isAlone);
    heavyUsers.add(userId);
  }

  /** Whether this line has been open for a while and never taken much of the thread: heavy ones don't hold it up. */
  get #isModest(): boolean {
    return this.#own.left > threadTime.connection.atFirst;
  }
}
