import { compareStructural } from 'mobx';
import { isRecord } from '#platform/shared/filters.ts';

type List = readonly object[];

const isList = (value: unknown): value is List => Array.isArray(value) && value.every(isRecord);

const gone = -1;

/** Where each item of a list stands in another state of it. One that has changed is known by its neighbours. */
function placesIn(other: List, before: List): number[] {
  let next = 0;
  const places = before.map(item => {
    const place = other.findIndex((one, i) => i >= next && compareStructural(one, item));
    if (place !== gone) next = place + 1;
    return place;
  });
  for (let start = 0; start < before.length; start += 1) {
    if (places[start] !== gone) continue;
    const known = places.findIndex((place, i) => i > start && place !== gone);
    const end = known === gone ? before.length : known;
    const from = (places[start - 1] ?? gone) + 1;
    const to = places[end] ?? other.length;
    if (to - from === end - start) for (let i = start; i < end; i += 1) places[i] = from + i - start;
    start = end;
  }
  return places;
}

/**
 * Keeps the order and the changes of what was typed. Items that others have added stand behind the one that they follow
 * there; items that others have removed go, unless something was typed in them.
 */
function mergedList(typed: List, before: List, now: List): unknown[] {
  const own = placesIn(typed, before);
  const theirs = placesIn(now, before);
  const merged = typed.flatMap((item, i) => {
    const known = own.indexOf(i);
    const place = theirs[known] ?? gone;
    if (place !== gone) return { place, item: mergedValue(item, before[known], now[place]) };
    return known === gone || !compareStructural(item, before[known]) ? { place, item } : [];
  });
  for (const [place, item] of now.entries()) {
    if (theirs.includes(place)) continue;
    const previous = place === 0 ? -1 : merged.findIndex(one => one.place === place - 1);
    merged.splice(place > 0 && previous === -1 ? merged.length : previous + 1, 0, { place, item });
  }
  return merged.map(({ item }) => item);
}

/** Looks into texts by language and into lists of records: what was typed in one leaves the others to their record. */
function mergedValue(typed: unknown, before: unknown, now: unknown): unknown {
  if (compareStructural(typed, before)) return now;
  if (isList(typed) && isList(before) && isList(now)) return mergedList(typed, before, now);
  if (!isRecord(typed) || !isRecord(before) || !isRecord(now)) return typed;
  return Object.fromEntries(Object.entries(merged(typed, before, now)).filter(([, value]) => value !== undefined));
}

/** What a form shows when its record has changed: what was typed stays, and all other fields take the new values. */
export const merged = <Values extends object>(typed: Values, before: Values, now: Values): Values =>
  Object.fromEntries(
    Object.keys({ ...before, ...now, ...typed }).map(name => {
      const field = name as keyof Values;
      return [name, mergedValue(typed[field], before[field], now[field])];
    }),
  ) as Values;
