import { expect, test } from 'vitest';
import { address, date, eachOf, listOf, number, oneOf, orNull, record, type Shape, seconds, text } from './shapes.ts';

interface Post {
  title: string;
  kind: 'long' | 'short';
  at?: Date;
  tags?: string[];
  link?: string;
  likes?: number | null;
}
const post = record<Post>(
  { title: text, kind: oneOf('long', 'short') },
  { at: date, tags: listOf(text), link: address, likes: orNull(number) },
);
const person = record<{ name: string; notes: string[] }>({ name: text, notes: listOf(text) });
const short = { title: 'Hello', kind: 'short' };

const cases: [shape: Shape, stored: unknown, read: unknown][] = [
  [post, { ...short, likes: null, more: [{}] }, 'the same'],
  [
    post,
    { kind: 'long', title: { en: 'Hello' }, tags: 'new', link: 'http://[', likes: '5' },
    { kind: 'long', title: '', likes: 5 },
  ],
  [
    post,
    { ...short, title: 7, at: 0, tags: ['a', null, 5, {}] },
    { ...short, title: '7', at: new Date(0), tags: ['a', '5'] },
  ],
  [post, { ...short, tags: null, at: 'soon', link: '/a b' }, { ...short, link: '/a b' }],
  [post, { title: 'Hello', kind: 'endless' }, undefined],
  [post, { kind: 'long' }, { kind: 'long', title: '' }],
  [person, {}, { name: '', notes: [] }],
  [listOf(post), [short, null, { kind: 0 }, 'x'], [short]],
  [eachOf(text), { en: 'Hello', nl: null, de: false }, { en: 'Hello' }],
  [eachOf(text), ['Hello'], undefined],
  [eachOf(seconds), { a: 5, b: '7', c: 1e13 }, { a: 5, b: 7 }],
];

test('stored values are read as their type says, and those that fit are the same', () => {
  for (const [shape, stored, read] of cases) {
    const given = shape.read(stored);
    if (read === 'the same') expect(given).toBe(stored);
    else expect(given, JSON.stringify(stored)).toEqual(read);
    expect(shape.read(given)).toEqual(given);
  }
});
