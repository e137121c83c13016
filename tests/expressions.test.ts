import { readFileSync } from 'node:fs';
import { check } from 'recheck';
import { parseAst } from 'vite';
import { expect, test } from 'vitest';
import { isRecord } from '#platform/shared/filters.ts';

// The same form of the tool on every machine: the others need Java or a program for the system.
process.env.RECHECK_BACKEND = 'pure';

const isNode = (value: unknown, ...types: string[]): value is Record<string, unknown> =>
  isRecord(value) && types.includes(value.type as string);

const listOf = (value: unknown) => value as unknown[];

function* nodesIn(value: unknown): Generator<Record<string, unknown>> {
  if (Array.isArray(value)) for (const item of value) yield* nodesIn(item);
  else if (isRecord(value)) {
    yield value;
    for (const field of Object.values(value)) if (typeof field === 'object') yield* nodesIn(field);
  }
}

/** The text of one of the program's own values; a part that only a call knows stands as a letter. */
function textOf(value: unknown, constants: ReadonlyMap<unknown, unknown>): string {
  if (isNode(value, 'Literal')) return String(value.value);
  if (isNode(value, 'Identifier'))
    return constants.has(value.name) ? textOf(constants.get(value.name), constants) : 'x';
  if (isNode(value, 'BinaryExpression')) return textOf(value.left, constants) + textOf(value.right, constants);
  const isRaw = isNode(value, 'TaggedTemplateExpression');
  const template = isRaw ? value.quasi : value;
  if (!isNode(template, 'TemplateLiteral')) return 'x';
  const inserted = listOf(template.expressions).map(one => textOf(one, constants));
  const parts = listOf(template.quasis) as { value: { raw: string; cooked: string } }[];
  return parts.map((part, i) => part.value[isRaw ? 'raw' : 'cooked'] + (inserted[i] ?? '')).join('');
}

/** Every regular expression of a program, written out or put together. */
function expressionsOf(program: string): Map<string, [source: string, flags: string]> {
  const nodes = [...nodesIn(parseAst(program))];
  const constants = new Map<unknown, unknown>();
  for (const node of nodes) {
    if (isNode(node, 'VariableDeclarator') && isNode(node.id, 'Identifier')) constants.set(node.id.name, node.init);
  }
  const found = new Map<string, [string, string]>();
  for (const node of nodes) {
    const { regex } = node as { regex?: { pattern: string; flags: string } };
    const isMade = isNode(node, 'NewExpression', 'CallExpression') && isNode(node.callee, 'Identifier');
    if (regex) found.set(`/${regex.pattern}/${regex.flags}`, [regex.pattern, regex.flags]);
    else if (isMade && (node.callee as { name?: string }).name === 'RegExp') {
      const [source, flags] = listOf(node.arguments);
      const written = [textOf(source, constants), flags ? textOf(flags, constants) : ''] as [string, string];
      found.set(`/${written[0]}/${written[1]}`, written);
    }
  }
  return found;
}

/** The expressions that take more than a fixed time for each letter, with a text that shows it. */
async function slowIn(program: string): Promise<Record<string, string>> {
  const slow: Record<string, string> = {};
  for (const [written, [source, flags]] of expressionsOf(program)) {
    const verdict = await check(source, flags);
    if (verdict.status !== 'safe') slow[written] = verdict.status === 'vulnerable' ? verdict.attack.pattern : 'unread';
  }
  return slow;
}

test('no regular expression of the server takes the square of a text’s length', async () => {
  const wrong = 'const blanks = String.raw`\\s+`; /^a+$/.test(text); /,+$/.test(text); new RegExp(blanks + "$", "u");';
  expect(Object.keys(await slowIn(wrong))).toEqual(['/,+$/', '/\\s+$/u']);
  expect(await slowIn(readFileSync('dist/server.js', 'utf8'))).toEqual({});
});
