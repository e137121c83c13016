const named: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' };

const decoded = (text: string) =>
  text.replace(/&(?:#(\d{1,7})|([a-z]{2,4}));/g, (sign, code?: string, name = '') =>
    code ? String.fromCodePoint(Math.min(Number(code), 0x10ffff)) : (named[name] ?? sign),
  );

/** What stands in place of a tag: lines end where a reader of the page sees them end. */
const breaks: Readonly<Record<string, string>> = {
  br: '\n',
  '/li': '\n',
  '/tr': '\n',
  '/td': '  ',
  li: '- ',
  p: '\n\n',
  '/p': '\n\n',
  h2: '\n\n',
  '/h2': '\n\n',
  table: '\n\n',
  '/table': '\n\n',
  ul: '\n\n',
  '/ul': '\n\n',
  hr: '\n\n',
};

const attribute = (tag: string, name: string) => decoded(tag.split(`${name}="`)[1]?.split('"')[0] ?? '');

/** The HTML of a mail as text, for programs that show no HTML: pictures by their words, links with their addresses. */
export function plainText(html: string): string {
  const words: string[] = [];
  let link: { address: string; start: number } | undefined;
  // Authors write as much as they like: all of it is looked at once.
  for (const [piece] of html.matchAll(/<[^<>]*>|[^<]+/g)) {
    const [, name] = /^<(\/?[a-z0-9]+)/i.exec(piece) ?? [];
    if (!name) words.push(decoded(piece.replace(/\s+/g, ' ')));
    else if (name === 'img') words.push(attribute(piece, 'alt'));
    else if (name === 'a') link = { address: attribute(piece, 'href'), start: words.length };
    else if (name === '/a' && link) {
      const { address, start } = link;
      const shown = words.slice(start).join('').trim();
      if (shown && /^https?:/.test(address) && !shown.includes(address)) words.push(`: ${address}`);
      link = undefined;
    } else words.push(breaks[name] ?? '');
  }
  const blocks = words
    .join('')
    .split('\n')
    .map(line => line.trim())
    .join('\n')
    .split(/\n{2,}/)
    .map(block => block.trim())
    .filter(Boolean);
  // Subject and heading often say the same.
  return blocks.filter((block, i) => block !== blocks[i - 1]).join('\n\n');
}
