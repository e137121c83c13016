import { performance } from 'node:perf_hooks';
import { setImmediate as nextRound } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { customerNetworkOf } from './guesses.ts';
import { Line, Pace } from './pace.ts';

let active = 0;
/** The part of the thread's busy time in which it waits for a processor. */
let waited = 0;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(performance, 'eventLoopUtilization').mockImplementation(() => ({ active, idle: 0, utilization: 1 }));
  vi.spyOn(process, 'cpuUsage').mockImplementation(() => ({ user: (active - waited) * 1000, system: 0 }));
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Gives how long the line rests after work of so many milliseconds. */
function work(line: Line, milliseconds: number, userId: string | null, waiting = 0): number {
  const { end } = line.begin();
  active += milliseconds + waiting;
  waited += waiting;
  end(userId);
  return Math.round(line.rest(userId));
}

test('whoever keeps the thread busy for long rests on all lines and accounts, as long as others have work', () => {
  const pace = new Pace();
  const hotel = '1.1.1.1';
  const [greedy, further, neighbour] = [hotel, hotel, hotel].map(address => new Line(pace, address)) as [
    Line,
    Line,
    Line,
  ];
  const distant = new Line(pace, '2.2.2.2');
  vi.advanceTimersByTime(60_000);

  expect(work(greedy, 5000, 'greedy')).toBe(0);
  expect(work(distant, 5, 'distant')).toBe(0);
  expect(work(greedy, 100, 'greedy')).toBeGreaterThan(1000);
  expect(work(further, 300, 'other account')).toBeGreaterThan(1000);
  expect(work(new Line(pace, hotel), 5, 'greedy')).toBeGreaterThan(1000);

  expect(work(neighbour, 5, 'neighbour')).toBe(0);
  expect(work(new Line(pace, hotel), 5, 'guest')).toBe(0);
  vi.advanceTimersByTime(20_000);
  expect(work(greedy, 5, 'greedy')).toBe(0);
  // A clock that is set back makes nobody wait for the time to come again.
  vi.setSystemTime(Date.now() - 3_600_000);
  expect(work(greedy, 5, 'greedy')).toBe(0);
});

test('an author who has been here for a while makes dozens of groups with a large game at once', async () => {
  const pace = new Pace();
  await pace.welcome('1.1.1.1');
  const [author, distant] = [new Line(pace, '1.1.1.1'), new Line(pace, '2.2.2.2')];
  vi.advanceTimersByTime(5 * 60_000);
  const rests = Array.from({ length: 50 }, () => {
    work(distant, 1, 'distant');
    return work(author, 100, 'author');
  });
  expect(Math.max(...rests)).toBe(0);
});

test('an author who has worked alone for an hour goes on within seconds when others come', () => {
  const pace = new Pace();
  const [author, distant] = [new Line(pace, '1.1.1.1'), new Line(pace, '2.2.2.2')];
  for (let second = 0; second < 3600; second++) {
    vi.advanceTimersByTime(1000);
    expect(work(author, 100, 'author')).toBe(0);
  }
  work(distant, 1, 'distant');
  expect(work(author, 1, 'author')).toBeLessThan(5000);
});

test('nobody rests because the machine is crowded', () => {
  const pace = new Pace();
  const [phone, distant] = [new Line(pace, '1.1.1.1'), new Line(pace, '2.2.2.2')];
  vi.advanceTimersByTime(60_000);
  const rests = Array.from({ length: 100 }, () => {
    work(distant, 1, 'distant');
    return work(phone, 1, 'phone', 500);
  });
  expect(Math.max(...rests)).toBe(0);
});

test('hundreds of lines that take little each leave half of the thread to other networks, also with plain requests beside them', async () => {
  const pace = new Pace();
  const distant = new Line(pace, '2.2.2.2');
  // A customer of IPv6 often has thousands of networks.
  const lineFrom = (i: number) => new Line(pace, `2001:4860:1:${i}::1`);
  const swarm = Array.from({ length: 500 }, (_, i) => ({ line: lineFrom(i), goesOnAt: 0 }));
  vi.advanceTimersByTime(60_000);
  const before = active;
  let heard = 0;
  for (let second = 0; second < 60; second++) {
    vi.advanceTimersByTime(1000);
    work(distant, 1, 'distant');
    for (let i = 0; i < 1000; i++) void pace.hear('2001:4860:1:1::1').then(() => heard++);
    await pace.network(customerNetworkOf('2001:4860:1:1::1')).turnOfRequest();
    for (const one of swarm) if (one.goesOnAt <= Date.now()) one.goesOnAt = Date.now() + work(one.line, 9, 'swarm');
  }
  const lines = active - before;
  expect(lines).toBeLessThan(30_000);
  // Each request counts half a millisecond, and what a network has saved up counts once.
  expect(heard).toBeGreaterThan(0);
  expect(lines + heard / 2).toBeLessThan(30_000 + 8000);
});

test('two hundred phones behind one address open their game at once and play', async () => {
  const pace = new Pace();
  const distant = new Line(pace, '2.2.2.2');
  const phones = Array.from({ length: 200 }, () => new Line(pace, '1.1.1.1'));
  const rests: number[] = [];
  for (const phone of phones) {
    work(distant, 1, 'distant');
    await pace.welcome('1.1.1.1');
    rests.push(work(phone, 7, 'group'));
  }
  for (let second = 0; second < 600; second += 10) {
    vi.advanceTimersByTime(10_000);
    work(distant, 1, 'distant');
    rests.push(...phones.map(phone => work(phone, 20, 'group')));
  }
  expect(Math.max(...rests)).toBe(0);
});

test('who has just come doesn’t wait for all who came before from the same address', async () => {
  const pace = new Pace();
  work(new Line(pace, '2.2.2.2'), 1, 'distant');
  work(new Line(pace, '1.1.1.1'), 1, 'greedy');
  pace.network(customerNetworkOf('1.1.1.1')).arrivals.take(6000);
  const begun: string[] = [];
  await Promise.all(['first', 'second', 'last'].map(name => pace.welcome('1.1.1.1').then(() => begun.push(name))));
  expect(begun).toEqual(['last', 'second', 'first']);
});

test('others come between thousands of plain requests of one network, and few requests don’t wait', async () => {
  const pace = new Pace();
  const distant = new Line(pace, '2.2.2.2');
  vi.spyOn(performance, 'now').mockReturnValue(0);
  let heard = 0;
  const ask = (address: string) => pace.hear(address).then(() => heard++);
  for (let i = 0; i < 20_000; i++) void ask('1.1.1.1');
  await ask('3.3.3.3');
  expect(heard).toBeLessThan(5);
  await ask('1.1.1.1');
  expect(heard).toBe(20_002);
  work(distant, 1, 'distant');
  void ask('1.1.1.1');
  await ask('3.3.3.3');
  expect(heard).toBe(20_003);
});

test('beside work that fills each round of the event loop, requests of a crowd begin together', async () => {
  const pace = new Pace();
  let [now, rounds, heard] = [0, 0, 0];
  vi.spyOn(performance, 'now').mockImplementation(() => (now += 5));
  for (let i = 0; i < 300; i++) void pace.hear('1.1.1.1').then(() => heard++);
  for (; heard < 300; rounds++) await nextRound();
  expect(rounds).toBeLessThan(200);
});

test('a customer waits whose timers start each other in hundreds of groups, and others don’t', () => {
  const pace = new Pace();
  for (let i = 0; i < 3000; i++) pace.timerEnded(`group${i % 300}`, 'greedy', 1);
  pace.timerEnded('other', 'modest', 1);
  expect(pace.restingCustomers).toEqual(['greedy']);
  vi.advanceTimersByTime(10_000);
  expect(pace.restingCustomers).toEqual([]);
});

test('a phone writes dozens of messages at once, then one each second, and other phones don’t wait for it', () => {
  const pace = new Pace();
  const rests = Array.from({ length: 70 }, () => pace.restOfWriter('phone') / 1000);
  expect(rests).toEqual([...Array(60).fill(0), 1, 2, 3, 4, 5, 6, 7, 8, 9, 10]);
  expect(pace.restOfWriter('other')).toBe(0);
  // A message that fills a page counts as many messages.
  expect(Array.from({ length: 3 }, () => pace.restOfWriter('long', 90_000) > 0)).toEqual([false, false, true]);
  vi.advanceTimersByTime(20_000);
  expect(pace.restOfWriter('phone')).toBe(0);
});
