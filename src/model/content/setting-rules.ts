import { z } from 'zod';
import { oneText } from '#allowances.ts';
import type { PartitionedDocument } from '../partitions.ts';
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
export const texts = {
  schema: z
    .record(z.string(), z.string())
    .refine(one => Object.keys(one).length <= oneText.languages, 'has too many languages') satisfies z.ZodType<Texts>,
};
/** Buttons with an address: label and address by language. */
export const links = {
  schema: z.array(z.object({ key: texts.schema.default({}), url: texts.schema.default({}) })),
};
export const choice = <const Values extends readonly string[]>(...values: Values) => ({ schema: z.enum(values) });

const isGiven = ([, value]: [string, unknown]) => value !== undefined && value !== null && value !== '';
const withoutEmpty = (record: unknown) =>
  typeof record === 'object' && record !== null ? Object.fromEntries(Object.entries(record).filter(isGiven)) : record;

/** The record from which an author began. What can't be read of it, a fault stored long ago, keeps nobody from a save. */
export const began = <Schema extends z.ZodType>(record: Schema) => record.optional().catch(undefined);

type Rules = Record<string, { schema: z.ZodType }>;

/** The fields that the system writes into every record that authors edit. */
type Bookkeeping = keyof PartitionedDocument | 'user' | 'created' | 'lastUpdated' | 'version' | 'contentUpdated';

/**
 * A rule for each field that people set: `satisfies` it, and a new field doesn't compile until it has its rule, or stands
 * among the `Others`, which the system writes.
 */
export type RulesOf<Fields, Others extends keyof Fields = never> = {
  [Name in Exclude<keyof Fields, Others | Bookkeeping>]-?: { schema: z.ZodType<NonNullable<Fields[Name]>> };
};
/** A schema for each field of a record that people set, in the same way. */
export type SchemasOf<Fields, Others extends keyof Fields = never> = Record<
  Exclude<keyof Fields, Others | Bookkeeping>,
  z.ZodType
>;

/** A record that mentions all of its fields, if only to say that they are empty: what a form sends forgets none. */
export type Whole<Fields> = { [Name in keyof Required<Fields>]: Fields[Name] };
type Fields<R extends Rules> = { [Name in keyof R]: z.ZodOptional<R[Name]['schema']> };
const fieldsOf = <R extends Rules>(rules: R) =>
  Object.fromEntries(Object.entries(rules).map(([name, { schema }]) => [name, schema.optional()])) as Fields<R>;

/** A record of which every field may be missing: empty ones are left out, unknown ones pass unread. */
export const partial = <R extends Rules>(rules: R) => z.preprocess(withoutEmpty, z.looseObject(fieldsOf(rules)));

/** Like `partial`, for a record that holds nothing else: unknown fields are left out, too. */
export const known = <R extends Rules>(rules: R) => z.preprocess(withoutEmpty, z.object(fieldsOf(rules)));
