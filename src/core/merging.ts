import { compareStructural } from 'mobx';
import { oneCall } from '#allowances.ts';
import { isRecord } from '#platform/shared/filters.ts';

type List = readonly object[];

const isShort = (value: unknown): value is unknown[] => Array.isArray(value) && value.length <= oneCall.mergedItems;

const isList = (value: unknown): value is List => isShort(value) && value.every(isRecord);

/** Whether a list holds words, such as languages and ids: each stands once, and is known by itself. */
const isWords = (value: unknown): value is readonly string[] =>
  isShort(value) && value.every(word => typeof word === 'string') && new Set(value).size === value.length;

/** Merges lists of words. The first may have a meaning of its own, as the first language has: new ones stand behind. */
function mergedWords(typed: readonly string[], before: readonly string[], now: readonly string[]): readonly string[] {
  const kept = typed.filter(word => now.includes(word) || !before.includes(word));
  const added = now.filter(word => !before.includes(word) && !typed.includes(word));
  const words = [...kept, ...added];
  // Two people who each remove another word of two have not agreed on none.
  return words.length === 0 ? typed : words;
}

const gone = -1;

/** The number of a message's page, which stays. */
const numberOf = (item: object): unknown => (item as { page?: unknown }).page;

/** Each text in a record, with its place. */
const textsOf = (value: unknown, place = ''): string[] => {
  if (isRecord(value)) return Object.entries(value).flatMap(([name, one]) => textsOf(one, `${place} ${name}`));
  return typeof value === 'string' && value ? [`${place} ${value}`] : [];
};

/** Whether an item has nothing of the one in whose place it stands. */
const isAnother = (item: unknown, before: unknown): boolean => {
  const texts = new Set(textsOf(item));
  return !compareStructural(item, before) && !textsOf(before).some(text => texts.has(text));
};

/** Finds the place of an item that was changed elsewhere, by the texts that it alone had. */
function findByTexts(places: number[], other: List, before: List): void {
  if (!places.includes(gone)) return;
  const texts = before.map(item => textsOf(item));
  const seen = new Set<string>();
  const repeated = new Set(texts.flat().filter(text => seen.has(text) || !seen.add(text)));
  const found = other.map(item => new Set(textsOf(item)));
  for (const [i, own] of texts.entries()) {
    if (places[i] !== gone) continue;
    const shared = found.map((item, at) =>
      places.includes(at) ? 0 : own.filter(text => item.has(text) && !repeated.has(text)).length,
    );
    const most = Math.max(0, ...shared);
    if (most) places[i] = shared.indexOf(most);
  }
}

/**
 * Where each item of a list stands in another state of it. One that has changed is known by its number, or where items
 * have none by the texts that it still has, and by its neighbours.
 */
function placesIn(other: List, before: List): number[] {
  if (before.every(item => numberOf(item) !== undefined)) {
    return before.map(item => other.findIndex(one => numberOf(one) === numberOf(item)));
  }
  const places = before.map(() => gone);
  const isFree = (place: number) => !places.includes(place);
  let next = 0;
  // Items that kept their order come first: of equal items each is itself.
  for (const from of [() => next, () => 0]) {
    for (const [i, item] of before.entries()) {
      if (places[i] !== gone) continue;
      const place = other.findIndex((one, at) => at >= from() && isFree(at) && compareStructural(one, item));
      if (place === gone) continue;
      places[i] = place;
      next = place + 1;
    }
  }
  findByTexts(places, other, before);
  for (let start = 0; start < before.length; start += 1) {
    if (places[start] !== gone) continue;
    const known = places.findIndex((place, i) => i > start && place !== gone);
    const end = known === gone ? before.length : known;
    const from = (places[start - 1] ?? gone) + 1;
    const to = places[end] ?? other.length;
    const areFree = !places.some(place => place >= from && place < to);
    if (areFree && to - from === end - start) for (let i = start; i < end; i += 1) places[i] = from + i - start;
    start = end;
  }
  return places;
}

/** The places without those of items that the third state has as additions: none of these has changed. */
const withoutAdditions = (
  places: number[],
  other: List,
  before: List,
  third: List,
  known: readonly number[],
): number[] =>
  places.map((place, i) => {
    const item = other[place];
    const isAddition = third.some((one, at) => !known.includes(at) && compareStructural(one, item));
    return isAddition && !compareStructural(item, before[i]) ? gone : place;
  });

/** Whether a value is another one after more was typed in it. */
function continues(value: unknown, earlier: unknown): boolean {
  if (typeof value === 'string' && typeof earlier === 'string') return value.startsWith(earlier);
  if (!isRecord(value) || !isRecord(earlier)) return compareStructural(value, earlier);
  return Object.entries(earlier).every(([name, one]) => continues(value[name], one));
}

/**
 * Keeps the order and the changes of what was typed. Items that others have added stand behind the one that they follow
 * there; items that others have removed go, unless something was typed in them. An addition that the record has, too, is
 * one: it was saved from here, by another tab or just before a reload.
 */
function mergedList(typed: List, before: List, now: List): unknown[] {
  const places = { own: placesIn(typed, before), theirs: placesIn(now, before) };
  const kept = {
    own: withoutAdditions(places.own, typed, before, now, places.theirs),
    theirs: withoutAdditions(places.theirs, now, before, typed, places.own),
  };
  // An item in the place of one that the other side has removed, and with nothing of it, is an addition.
  const unlessNew = (known: readonly number[], list: List, others: readonly number[]) =>
    known.map((place, i) => (others[i] === gone && isAnother(list[place], before[i]) ? gone : place));
  const own = unlessNew(kept.own, typed, kept.theirs);
  const theirs = unlessNew(kept.theirs, now, kept.own);
  const saved = new Set<number>();
  const placeOfAddition = (item: object): number => {
    const isOpen = (place: number) => !theirs.includes(place) && !saved.has(place);
    const same = now.findIndex((one, place) => isOpen(place) && compareStructural(item, one));
    const place = same === gone ? now.findIndex((one, at) => isOpen(at) && continues(item, one)) : same;
    if (place !== gone) saved.add(place);
    return place;
  };
  const merged = typed.flatMap((item, i) => {
    const known = own.indexOf(i);
    if (known === gone) return { place: placeOfAddition(item), item };
    const place = theirs[known] ?? gone;
    if (place !== gone) return { place, item: mergedValue(item, before[known], now[place]) };
    return compareStructural(item, before[known]) ? [] : { place, item };
  });
  for (const [place, item] of now.entries()) {
    if (theirs.includes(place) || saved.has(place)) continue;
    const previous = place === 0 ? -1 : merged.findIndex(one => one.place === place - 1);
    merged.splice(place > 0 && previous === -1 ? merged.length : previous + 1, 0, { place, item });
  }
  return merged.map(({ item }) => item);
}

/** Looks into texts by language and into lists of records: what was typed in one leaves the others to their record. */
function mergedValue(typed: unknown, before: unknown, now: unknown): unknown {
  if (compareStructural(typed, before)) return now;
  if (compareStructural(typed, now)) return typed;
  if (isWords(typed) && isWords(before) && isWords(now)) return mergedWords(typed, before, now);
  if (isList(typed) && isList(before) && isList(now)) return mergedList(typed, before, now);
  if (!isRecord(typed) || !isRecord(before) || !isRecord(now)) return typed;
  const entries = Object.entries(merged(typed, before, now)).filter(([, value]) => value !== undefined);
  // Two people who each remove another language of a name have not agreed on no name.
  return entries.length ? Object.fromEntries(entries) : typed;
}

/** Fields that say one thing together: "3 minutes" mustn't become 3 seconds because somebody else has changed the unit. */
const together = [
  ['eventTimerTimeout', 'eventTimerUnits'],
  ['operator', 'value'],
  ['experienceId', 'experienceName', 'experienceRateId', 'experienceRateName'],
  ['gameTypeId', 'gameId'],
];

/** The values of a form whose record has changed: typed ones stay, and all other fields take the new ones. */
export function merged<Values extends object>(typed: Values, before: Values, now: Values): Values {
  const isTyped = (name: string) => !compareStructural(typed[name as keyof Values], before[name as keyof Values]);
  const kept = new Set(together.filter(names => names.some(isTyped)).flat());
  const all = Object.keys({ ...before, ...now, ...typed }).map(name => {
    const field = name as keyof Values;
    return [name, kept.has(name) ? typed[field] : mergedValue(typed[field], before[field], now[field])];
  });
  return Object.fromEntries(all) as Values;
}

/** Fields that forms show empty where a record lacks them. In others they show what counts then. */
const emptied = [
  ...['eventRadius', 'eventIconId', 'eventFaIcon', 'eventQuizModeProperties', 'propertyIconId'],
  ...['changeTeamIconId', 'errorEventId', 'propertyAwardProperty', 'gpx', 'timeout', 'duration'],
  ...['gameTypeIconId', 'gameTypePlayerIconId', 'gameTypeOverlayImage', 'gameTypeTheme', 'gameTypeBillingTag'],
  ...['gameIconId', 'gameGPX', 'groupIconId', 'groupGPX', 'experienceRateId', 'experienceRateName'],
];

/** Whether what a form had in a field that its record lacks was taken away since. A missing flag shows as off. */
const isTakenAway = (name: string, shown: unknown): boolean => shown === true || emptied.includes(name);

/**
 * What a save makes of the named fields of its record. `before` is the state from which its author began: while the save
 * waited for its line or for a picture, others may have saved theirs. Where it is missing, what was sent holds alone. A
 * field that the record lacks gets what was sent, if only what the form shows in its place.
 */
export function mergedOver<Sent extends object>(
  sent: Sent,
  before: object | undefined,
  now: object,
  names: readonly string[],
): Sent {
  if (!before) return sent;
  const known = Object.fromEntries(names.map(name => [name, now[name as keyof typeof now]]));
  const all = Object.entries(merged<object>(sent, before, known));
  const filled = all.map(([name, one]) => {
    const shown = sent[name as keyof Sent];
    return [name, one ?? (isTakenAway(name, shown) ? one : shown)];
  });
  return Object.fromEntries(filled.filter(([, one]) => one !== undefined)) as Sent;
}

interface WithSettings {
  genericProperties?: object | null;
}

/** The same for a record with settings, each of which counts like a field. Settings that nobody sends stay out. */
export function mergedRecord<Sent extends WithSettings>(
  sent: Sent,
  before: WithSettings | undefined,
  now: WithSettings,
  names: readonly string[],
): Sent {
  const { genericProperties: settings, ...fields } = sent;
  const stored = now.genericProperties ?? {};
  return {
    ...mergedOver(
      fields,
      before,
      now,
      names.filter(name => name !== 'genericProperties'),
    ),
    ...(settings && {
      genericProperties: mergedOver(settings, before?.genericProperties ?? undefined, stored, Object.keys(stored)),
    }),
  } as Sent;
}
