import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { Failure } from '#platform/shared/failures.ts';
import { type Guess, limitGuesses, limitStrangers } from './guesses.ts';
import type { Server } from './server.ts';
import { testServer } from './testing.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

/** Runs a guess inside a transaction that a wrong one rolls back, as a refused operation does. */
const guess = (isRight: boolean, where: Guess) =>
  server
    .transaction(() =>
      limitGuesses('PIN', where, async () => {
        if (!isRight) throw new Failure(403, 'Wrong');
        return 'in';
      }),
    )
    .catch((failure: Failure) => failure.code);
const guessMany = (count: number, isRight: boolean, where: Guess) =>
  Promise.all(Array.from({ length: count }, () => guess(isRight, where)));

test('wrong guesses stop further ones from there, not the group behind the same address and not the owner', async () => {
  const mobile = '9.9.9.9';
  const outcomes = await guessMany(25, false, { at: 'team', from: mobile });
  expect(outcomes).toEqual([...Array(20).fill(403), ...Array(5).fill(429)]);
  expect(await guess(true, { at: 'team', from: mobile })).toBe(429);
  const refusal = () => server.run(() => limitGuesses('PIN', { at: 'team', from: mobile }, async () => 'in'));
  await expect(refusal()).rejects.toMatchObject({ details: { secondsToWait: 60 } });
  expect(await guess(true, { at: 'team', from: '8.8.8.8' })).toBe('in');
  expect(new Set(await guessMany(400, true, { at: 'other team', from: mobile }))).toEqual(new Set(['in']));

  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 61_000);
  expect(await guess(false, { at: 'team', from: mobile })).toBe(403);
  expect(await guess(true, { at: 'team', from: mobile })).toBe(429);
  vi.restoreAllMocks();
});

test('where guesses wait, a flood of them keeps nobody out who has just come', async () => {
  const waiting = (phone: string) => ({ phone, letNextStart: () => {}, idle: (turn: Promise<void>) => turn });
  const from = '2.2.2.2';
  await guessMany(20, false, { at: 'team', from, waiting: waiting('rival') });
  for (let i = 0; i < 20; i++) await guessMany(20, false, { at: `team ${i}`, from, waiting: waiting('rival') });
  expect(await guess(true, { at: 'another team', from, waiting: waiting('its second phone') })).toBe('in');
  void guessMany(1100, false, { at: 'team', from, waiting: waiting('rival') });
  const right = guess(true, { at: 'team', from, waiting: waiting('second phone') });
  void guessMany(20, false, { at: 'team', from, waiting: waiting('rival') });
  await sleep(200);
  const now = performance.now.bind(performance);
  const later = vi.spyOn(performance, 'now').mockImplementation(() => now() + 61_000);
  expect(await right).toBe('in');

  // A phone that signs in anew for each guess is a new one each time, and stays in its network.
  for (let i = 0; i < 1100; i++) void guess(false, { at: 'team', from, waiting: waiting(`rival ${i}`) });
  const elsewhere = guess(true, { at: 'team', from: '3.3.3.3', waiting: waiting('third phone') });
  for (let i = 0; i < 20; i++) void guess(false, { at: 'team', from, waiting: waiting(`late rival ${i}`) });
  await sleep(200);
  later.mockImplementation(() => now() + 122_000);
  expect(await elsewhere).toBe('in');

  // Who has mistyped once goes before phones that have guessed more, also after minutes.
  const rivalsGuess = (count: number) =>
    Promise.all([...'0123456789'].map(i => guessMany(count, false, { at: 'slow', from, waiting: waiting(i) })));
  await rivalsGuess(2);
  later.mockImplementation(() => now() + 183_000);
  const fourth = { at: 'slow', from, waiting: waiting('fourth phone') };
  expect(await guess(false, fourth)).toBe(403);
  const corrected = guess(true, fourth);
  void rivalsGuess(1);
  await sleep(200);
  later.mockImplementation(() => now() + 244_000);
  expect(await corrected).toBe('in');
  vi.restoreAllMocks();
});

test('a stranger gets so many of what costs much, and everybody elsewhere still does', () =>
  server.run(() => {
    const three = { atOnce: 3, perMs: 1 / 60_000 };
    for (let i = 0; i < 3; i++) limitStrangers('game', '5.5.5.5', three);
    expect(() => limitStrangers('game', '5.5.5.5', three)).toThrow('Too many');
    limitStrangers('game', '5.5.5.6', three);
  }));

test('whatever others guess elsewhere, who got in from a network before still does, and a new one has a few tries', async () => {
  const at = 'their account';
  for (let i = 0; i < 200; i++) await guess(false, { at, from: `4.4.4.${i % 8}` });
  expect(await guess(true, { at, from: '4.4.4.4' })).toBe(429);
  // The account's owner may be on the way, and gets a few tries.
  const away = await guessMany(8, false, { at, from: '2001:4860:9:1::1' });
  expect([away.filter(code => code === 403).length, await guess(true, { at, from: '3.3.3.3' })]).toEqual([5, 'in']);
  expect(await guess(true, { at, from: '2001:4860:9:2::1' })).toBe(429);
  expect(await guess(true, { at, from: '3.3.3.3', isKnown: true })).toBe('in');
  expect(
    (await guessMany(25, false, { at, from: '3.3.3.3', isKnown: true })).filter(code => code === 403),
  ).toHaveLength(20);
});

test('whoever has a thousand networks guesses no more at one account than its owner could stand', async () => {
  const at = 'sprayed account';
  const spray = async (where: Partial<Guess>) => {
    const outcomes = [];
    for (let i = 0; i < 1100; i++) outcomes.push(await guess(false, { at, from: `21.1.${i >> 2}.1`, ...where }));
    return outcomes.filter(code => code === 403).length;
  };
  expect(await spray({ endsForAll: true })).toBe(1000);
  expect(await guess(true, { at, from: '22.1.1.1', endsForAll: true })).toBe(429);
  expect(await guess(true, { at, from: '22.1.1.1', endsForAll: true, isKnown: true })).toBe('in');
  expect(await spray({ at: 'demo account' })).toBe(1100);
});

test('many addresses together do not get further than some', async () => {
  const wrong = async (place: (i: number) => Guess) => {
    const outcomes = [];
    for (let i = 0; i < 400; i++) outcomes.push(await guess(false, place(i)));
    return outcomes.filter(code => code === 403).length;
  };
  expect(await wrong(i => ({ at: 'one account', from: `7.7.7.${i % 8}` }))).toBe(100);
  expect(await wrong(i => ({ at: `account ${i}`, from: '6.6.6.6' }))).toBe(300);
  expect(await wrong(i => ({ from: `2001:4860:1:2::${i.toString(16)}` }))).toBe(300);
  expect(
    await wrong(i => ({ from: `2001:4860:2:${i.toString(16)}::1`, allowance: { atOnce: 40, perMs: 1 / 60_000 } })),
  ).toBe(200);
});
