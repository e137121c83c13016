import type { UseFormReturnType } from '@mantine/form';
import { compareStructural } from 'mobx';
import { useEffect, useRef } from 'react';
import { isRecord } from '#platform/shared/filters.ts';

const isList = (value: unknown): value is object[] => Array.isArray(value) && value.every(isRecord);

/** Looks into texts by language and into lists of records: what was typed in one leaves the others to their record. */
function mergedValue(typed: unknown, before: unknown, now: unknown): unknown {
  if (compareStructural(typed, before)) return now;
  if (isRecord(typed) && isRecord(before) && isRecord(now)) {
    return Object.fromEntries(Object.entries(merged(typed, before, now)).filter(([, value]) => value !== undefined));
  }
  const areLists = isList(typed) && isList(before) && isList(now);
  if (!areLists || typed.length !== before.length || before.length !== now.length) return typed;
  return typed.map((one, i) => mergedValue(one, before[i], now[i]));
}

/** What a form shows when its record has changed: what was typed stays, and all other fields take the new values. */
export const merged = <Values extends object>(typed: Values, before: Values, now: Values): Values =>
  Object.fromEntries(
    Object.keys({ ...before, ...now, ...typed }).map(name => {
      const field = name as keyof Values;
      return [name, mergedValue(typed[field], before[field], now[field])];
    }),
  ) as Values;

/**
 * Lets a form follow its record while it is open. Pause it during a save, so that a refused one takes nothing back, and
 * call the function that it gives when the save went well, with what was sent: from then on that counts as stored.
 */
export function useStoredValues<Values extends object>(
  form: Pick<UseFormReturnType<Values>, 'getValues' | 'setValues'>,
  stored: Values,
  isPaused: boolean,
): (sent: Values) => void {
  const before = useRef(stored);
  useEffect(() => {
    if (isPaused || compareStructural(before.current, stored)) return;
    form.setValues(merged(form.getValues(), before.current, stored));
    before.current = stored;
  });
  return sent => {
    before.current = sent;
  };
}
