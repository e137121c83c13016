import { oneText } from '#allowances.ts';
import { refused, told } from '#core/i18n/refusals.ts';
import { trimString } from '#core/texts.ts';
import { checkEachCall } from '#platform/server/calls.ts';
import type { Collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { isId } from '#platform/shared/ids.ts';
import {
  Games,
  GameTypeEventActions,
  GameTypeEvents,
  GameTypeProperties,
  GameTypes,
  Groups,
  Themes,
} from './registry.ts';

const mostLetters = new Map(Object.entries(oneText.fields));

const findIn =
  <T extends Document>(collection: Collection<T>) =>
  (_id: string) =>
    collection.findOne(_id);
/** Find the records in which people write long texts. */
const authored = [
  findIn(GameTypes),
  findIn(GameTypeProperties),
  findIn(GameTypeEvents),
  findIn(GameTypeEventActions),
  findIn(Games),
  findIn(Groups),
  findIn(Themes),
];

/** Each text within the value, with the letters that it may have where it stands. */
function* textsIn(value: unknown): Generator<[text: string, most: number]> {
  const waiting: [unknown, number][] = [[value, oneText.others]];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const [one, most] = next;
    if (typeof one === 'string') yield [one, most];
    else if (typeof one === 'object' && one !== null) {
      for (const [key, item] of Object.entries(one)) {
        if (key.length > oneText.names) yield [key, oneText.names];
        waiting.push([item, mostLetters.get(key) ?? most]);
      }
    }
  }
}

// Texts that were stored before there was a limit stay, and forms send them again with each change beside them.
checkEachCall(args => {
  const long = new Map<string, number>();
  // A whole game, for an import, is an argument of its own.
  for (const [text, most] of textsIn(args.filter(value => typeof value === 'object'))) {
    if (text.length > most) long.set(text, Math.min(most, long.get(text) ?? most));
  }
  return long.size ? () => refuseNew(long, args) : undefined;
});

async function refuseNew(long: Map<string, number>, args: readonly unknown[]): Promise<void> {
  const named = args.flatMap(value => (typeof value === 'object' && value ? Object.values(value) : [value]));
  for (const id of new Set(named.filter(isId).slice(0, 5))) {
    for (const find of authored) {
      // A long description that is stored doesn't allow a long name.
      for (const [text, most] of textsIn(await find(id))) if (long.get(text) === most) long.delete(text);
    }
  }
  const [first] = long;
  if (!first) return;
  const [text, letters] = first;
  throw refused(413, told('admin_text_too_long', { start: trimString(text, 30, true), letters }));
}
