import { createElement, type ReactNode } from 'react';
import type { Marked } from './i18n/keys.ts';
import { trimString } from './texts.ts';

type Element = 'strong' | 'em' | 'u' | 'span' | 'i' | 'br';
type Piece = string | { element: Element; icon?: string; inside: Piece[] };

const marks: [marked: RegExp, open: string, close: string][] = [
  [/\*([^*]+)\*/g, '<strong>', '</strong>'],
  [/_([^_]+)_/g, '<em>', '</em>'],
  [/\$([^$]+)\$/g, '<u>', '</u>'],
  [/~([^~]+)~/g, '<span style="text-decoration:line-through">', '</span>'],
];

// The signs for false and true that the engine writes into messages, and a line break: once each.
const engineTags = ["<i class='fi-x icon-red icon-font-16'>", "<i class='fi-check icon-green icon-font-16'>", '<br>'];

const entities = new Map(Object.entries({ lt: '<', gt: '>', amp: '&', quot: '"', apos: "'", nbsp: '\u00a0' }));
const decoded = (text: string) =>
  text.replace(/&(?:#(\d{1,5})|(\w+));/g, (entity, code: string | undefined, name: string) =>
    code ? String.fromCharCode(Number(code)) : (entities.get(name) ?? entity),
  );
const escaped = (text: string) => text.replace(/[&<>]/g, sign => ({ '&': '&amp;', '<': '&lt;' })[sign] ?? '&gt;');

const isAllowed = (name: string): name is Element => ['strong', 'em', 'u', 'span', 'i', 'br'].includes(name);

/** Reads markup into a tree of the allowed elements alone, whatever else it holds and however it is nested. */
function read(markup: string, others: 'as text' | 'left out'): Piece[] {
  const top: Piece[] = [];
  const open: { element: Element; inside: Piece[] }[] = [];
  const add = (piece: Piece) => piece && (open.at(-1)?.inside ?? top).push(piece);
  let done = 0;
  let hidden: string | undefined;
  for (const { 0: tag, 1: slash, 2: written = '', 3: attributes = '', index } of markup.matchAll(
    /<(\/?)([a-z][a-z0-9]*)\b([^<>]*)>/gi,
  )) {
    if (!hidden) add(decoded(markup.slice(done, index)));
    done = index + tag.length;
    const element = written.toLowerCase();
    if (hidden) {
      if (slash && element === hidden) hidden = undefined;
    } else if (!isAllowed(element)) {
      if (others === 'as text') add(tag);
      else if (!slash && (element === 'script' || element === 'style')) hidden = element;
    } else if (slash) {
      const at = open.findLastIndex(one => one.element === element);
      if (at >= 0) open.length = at;
    } else if (element === 'br' || element === 'i') {
      // An icon holds nothing: the engine doesn't close it.
      add({ element, icon: /class=["']([\w -]+)["']/.exec(attributes)?.[1], inside: [] });
    } else {
      const piece = { element, inside: [] };
      add(piece);
      open.push(piece);
    }
  }
  if (!hidden) add(decoded(markup.slice(done)));
  return top;
}

const node = (piece: Piece): ReactNode =>
  typeof piece === 'string'
    ? piece
    : createElement(
        piece.element,
        piece.element === 'span' ? { style: { textDecoration: 'line-through' } } : { className: piece.icon },
        ...piece.inside.map(node),
      );

/**
 * A browser that translates the page puts elements of its own in the place of texts, so that React can't change those any
 * more. It can replace the only text of an element, and an element that another text makes another one.
 */
const shown = (pieces: Piece[], text: string): ReactNode =>
  pieces.every(piece => typeof piece === 'string')
    ? pieces.join('')
    : createElement('span', { key: text }, ...pieces.map(node));

function markupOf(piece: Piece): string {
  if (typeof piece === 'string') return escaped(piece);
  const { element, icon, inside } = piece;
  if (element === 'br') return '<br>';
  const attribute = icon ? ` class="${icon}"` : element === 'span' ? ' style="text-decoration:line-through"' : '';
  return `<${element}${attribute}>${inside.map(markupOf).join('')}</${element}>`;
}

function piecesOf(text: string): Piece[] {
  let markup = text.trim().replaceAll('>', '&gt;').replaceAll('<', '&lt;');
  for (const tag of engineTags) markup = markup.replace(tag.replace('<', '&lt;').replace('>', '&gt;'), tag);
  for (const [marked, open, close] of marks) {
    markup = markup.replace(marked, (_, inside: string) => open + inside + close);
  }
  return read(markup, 'as text');
}

/**
 * A text that players read, with its inline marks: *strong*, _emphasis_, $underline$ and ~struck through~. Whatever else
 * looks like markup shows as it was typed.
 */
export function parseMarkdown(text: string | null | undefined, asHtmlString: true): Marked | undefined;
export function parseMarkdown(text: string | null | undefined, asHtmlString?: false): ReactNode;
export function parseMarkdown(text: string | null | undefined, asHtmlString = false): ReactNode {
  if (!text) return undefined;
  const pieces = piecesOf(text);
  return asHtmlString ? pieces.map(markupOf).join('') : shown(pieces, text);
}

function wordsOf(piece: Piece): string {
  if (typeof piece === 'string') return piece;
  if (piece.element === 'br') return '\n';
  if (piece.element === 'i') return piece.icon?.includes('fi-x') ? '✗' : '✓';
  return piece.inside.map(wordsOf).join('');
}

/** A text with inline marks without them, for where none can be drawn: a mail's subject, a list, a spreadsheet. */
export const withoutMarks = (text: string | null | undefined): string =>
  text ? piecesOf(text).map(wordsOf).join('') : '';

/** The beginning of a text that is too long, and "...". Inline marks that close behind the cut close at it. */
export function trimMarked(text: string, length: number): string {
  if (text.length <= length) return text;
  const cut = marks.flatMap(([marked]) =>
    [...text.matchAll(marked)].filter(({ index, 0: whole }) => index < length && index + whole.length > length),
  );
  const end = Math.min(length, ...cut.map(({ index }) => index).filter(index => index === length - 1));
  const closing = cut.filter(({ index }) => index < end).map(([whole]) => whole.charAt(0));
  return `${trimString(text, end, true)}${closing.join('')}...`;
}

/** Shows the markup of a notice: the elements that inline marks make, and nothing else of it. */
export const inlineMarkup = (markup: Marked): ReactNode => shown(read(markup, 'left out'), markup);
