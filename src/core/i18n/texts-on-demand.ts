import { observable, runInAction } from 'mobx';
import { loadPatiently } from '#platform/client/load-patiently.ts';
import type { TextPack, Texts } from './keys.ts';
import type { TextLanguage } from './text-languages.ts';

const files = import.meta.glob<Texts>('./*/*/index.ts', { import: 'texts' });

/** The packs in use. A screen that shows a text of a pack that joins later has it then, in whatever language. */
const packs = observable.set<TextPack>(['players'], { deep: false });
const arrived = observable.map<string, Texts>({}, { deep: false });
const underway = new Map<string, Promise<void>>();

/** The language that screens showed last. */
let shown: TextLanguage | undefined;

async function fetchTexts(name: string, file: () => Promise<Texts>): Promise<void> {
  const texts = await loadPatiently(file);
  runInAction(() => arrived.set(name, texts));
}

/** The packs of a language that are still missing, each on its way. */
function fetchMissing(language: TextLanguage): Promise<void>[] {
  const missing: Promise<void>[] = [];
  for (const pack of packs) {
    const name = `${language}/${pack}`;
    const file = files[`./${name}/index.ts`];
    if (!file || arrived.has(name)) continue;
    const fetching = underway.get(name) ?? fetchTexts(name, file).finally(() => underway.delete(name));
    underway.set(name, fetching);
    missing.push(fetching);
  }
  return missing;
}

function arrivedText(language: TextLanguage, key: string): string | undefined {
  for (const pack of packs) {
    const text = arrived.get(`${language}/${pack}`)?.[key];
    if (text !== undefined) return text;
  }
  return undefined;
}

/** Until a language has arrived as a whole, the one that showed before stands in: on a thin connection no button goes blank. */
export function findText(language: TextLanguage, key: string): string | undefined {
  if (!fetchMissing(language).length) shown = language;
  return arrivedText(shown ?? language, key);
}

/** Ends when a language's texts for players have arrived, and those of the packs named: they stay in use from now on. */
export async function loadTexts(language: TextLanguage, ...more: TextPack[]): Promise<void> {
  runInAction(() => {
    for (const pack of more) packs.add(pack);
  });
  await Promise.all(fetchMissing(language));
}
