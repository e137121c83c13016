import { z } from 'zod';
import type { Texts } from './texts.ts';

// Flags and numbers are also read from the texts that forms and older files hold.

const flags = new Map<unknown, boolean>([
  ['true', true],
  ['false', false],
]);
const readFlag = (value: unknown) => flags.get(value) ?? value;
const readNumber = (value: unknown) => (typeof value === 'string' && value.trim() ? Number(value) : value);

export const flag = { schema: z.preprocess(readFlag, z.boolean()) };
export const number = { schema: z.preprocess(readNumber, z.number()) };
export const text = { schema: z.string() };
export const texts = (longest?: number) => ({
  schema: z.record(z.string(), z.string()) satisfies z.ZodType<Texts>,
  longest,
});
export const choice = <const Values extends readonly string[]>(...values: Values) => ({ schema: z.enum(values) });

const isGiven = ([, value]: [string, unknown]) => value !== undefined && value !== null && value !== '';

/** A record of which every field may be missing: empty ones are left out, unknown ones pass unread. */
export const partial = <R extends Record<string, { schema: z.ZodType }>>(rules: R) => {
  const fields = Object.entries(rules).map(([name, { schema }]) => [name, schema.optional()]);
  return z.preprocess(
    record =>
      typeof record === 'object' && record !== null
        ? Object.fromEntries(Object.entries(record).filter(isGiven))
        : record,
    z.looseObject(Object.fromEntries(fields) as { [Name in keyof R]: z.ZodOptional<R[Name]['schema']> }),
  );
};
