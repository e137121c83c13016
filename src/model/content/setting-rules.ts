import { z } from 'zod';
import { oneText } from '#allowances.ts';
import * as stored from '#platform/shared/shapes.ts';
import type { PartitionedDocument } from '../partitions.ts';
import type { GPXRoute } from './media.ts';
import type { LinkEntry, Texts } from './texts.ts';

/** How a field is taken when somebody sends it (`schema`), and how it is read where it is stored (`shape`). */
export interface Rule<Sent = unknown, Stored = Sent> {
  schema: z.ZodType<Sent>;
  shape: stored.Shape<Stored>;
}

/** Flags and numbers are also taken as the texts that other programs and older files hold. */
const alsoAsText = <Value>({ read }: stored.Shape<Value>, schema: z.ZodType<Value>) =>
  z.preprocess(value => (typeof value === 'string' ? (read(value) ?? value) : value), schema) as unknown as z.ZodType<
    Value,
    Value
  >;

export const flag = { schema: alsoAsText(stored.flag, z.boolean()), shape: stored.flag };
export const number = { schema: alsoAsText(stored.number, z.number()), shape: stored.number };
export const text = { schema: z.string(), shape: stored.text };
export const texts = {
  schema: z
    .record(z.string(), z.string())
    .refine(one => Object.keys(one).length <= oneText.languages, 'has too many languages') satisfies z.ZodType<Texts>,
  shape: stored.eachOf(stored.text),
};
/** One of these words. What is stored comes as it is: another version may know more of them. */
export const choice = <const Values extends readonly string[]>(...values: Values) => ({
  schema: z.enum(values),
  shape: stored.asStored,
});
/** A number, or the word that stands for none. */
export const numberOr = <const Word extends string>(word: Word) => ({
  schema: z.union([z.literal(word), number.schema]),
  shape: { read: value => number.shape.read(value) ?? value } as stored.Shape<Word | number>,
});

type One<Schema extends z.ZodType, Stored> = { schema: Schema; shape: stored.Shape<Stored> };
/** A list of such values. */
export const listOf = <Schema extends z.ZodType, Stored>({ schema, shape }: One<Schema, Stored>) => ({
  schema: z.array(schema),
  shape: stored.listOf(shape),
});
/** A record of such values, by any keys. */
export const eachOf = <Schema extends z.ZodType, Stored>({ schema, shape }: One<Schema, Stored>) => ({
  schema: z.record(z.string(), schema),
  shape: stored.eachOf(shape),
});

/** The value may be left out. */
export const optional = <Schema extends z.ZodType, Stored>({ schema, shape }: One<Schema, Stored>) => ({
  schema: schema.optional(),
  shape,
});
/** The value may be left out, or be sent as null. */
export const orEmpty = <Schema extends z.ZodType, Stored>({ schema, shape }: One<Schema, Stored>) => ({
  schema: schema.nullish(),
  shape,
});
/** A value that was taken away is stored as null. */
export const orNull = <Schema extends z.ZodType, Stored>({ schema, shape }: One<Schema, Stored>) => ({
  schema,
  shape: stored.orNull(shape),
});

/** Buttons with an address: label and address by language. */
export const links = {
  schema: z.array(z.object({ key: texts.schema.default({}), url: texts.schema.default({}) })),
  shape: stored.listOf(stored.record<LinkEntry>({ key: texts.shape, url: texts.shape })),
};

/** An uploaded route. */
export const route = {
  schema: z.object({ title: z.string(), url: z.string() }),
  shape: stored.record<GPXRoute>({ title: stored.text, url: stored.address }),
};

const isGiven = ([, value]: [string, unknown]) => value !== undefined && value !== null && value !== '';
const withoutEmpty = (record: unknown) =>
  typeof record === 'object' && record !== null ? Object.fromEntries(Object.entries(record).filter(isGiven)) : record;

/** The record from which an author began. What can't be read of it, a fault stored long ago, keeps nobody from a save. */
export const began = <Schema extends z.ZodType>(record: Schema) => record.optional().catch(undefined);

type Rules = Record<string, Rule>;

/** The shapes of fields that have rules. */
export const shapesOf = <R extends Rules>(rules: R) =>
  Object.fromEntries(Object.entries(rules).map(([name, { shape }]) => [name, shape])) as {
    [Name in keyof R]: R[Name]['shape'];
  };

/** The schemas of fields that have rules. */
export const schemasOf = <R extends Rules>(rules: R) =>
  Object.fromEntries(Object.entries(rules).map(([name, { schema }]) => [name, schema])) as {
    [Name in keyof R]: R[Name]['schema'];
  };

/** The fields that the system writes into every record that authors edit. */
type Bookkeeping = keyof PartitionedDocument | 'user' | 'created' | 'lastUpdated' | 'version' | 'contentUpdated';

/**
 * A rule for each field that people set: `satisfies` it, and a new field doesn't compile until it has its rule, or stands
 * among the `Others`, which the system writes.
 */
export type RulesOf<Fields, Others extends keyof Fields = never> = {
  [Name in Exclude<keyof Fields, Others | Bookkeeping>]-?: Rule<NonNullable<Fields[Name]>, Fields[Name]>;
};
/** The same for a record of which some fields are sent in another form than they are stored. */
export type StoredRulesOf<Fields, Others extends keyof Fields = never> = {
  [Name in Exclude<keyof Fields, Others | Bookkeeping>]-?: Rule<unknown, Fields[Name]>;
};

/** A record that mentions all of its fields, if only to say that they are empty: what a form sends forgets none. */
export type Whole<Fields> = { [Name in keyof Required<Fields>]: Fields[Name] };
type Fields<R extends Rules> = { [Name in keyof R]: z.ZodOptional<R[Name]['schema']> };
const fieldsOf = <R extends Rules>(rules: R) =>
  Object.fromEntries(Object.entries(rules).map(([name, { schema }]) => [name, schema.optional()])) as Fields<R>;

type Stored<R extends Rules> = { [Name in keyof R]?: NonNullable<ReturnType<R[Name]['shape']['read']>> };
const shapeOf = <R extends Rules>(rules: R) => stored.record<Stored<R>>({}, shapesOf(rules) as never);

/** A record of which every field may be missing: empty ones are left out, unknown ones pass unread. */
export const partial = <R extends Rules>(rules: R) => ({
  schema: z.preprocess(withoutEmpty, z.looseObject(fieldsOf(rules))),
  shape: shapeOf(rules),
});

/** Like `partial`, for a record that holds nothing else: unknown fields are left out when somebody sends them. */
export const known = <R extends Rules>(rules: R) => ({
  schema: z.preprocess(withoutEmpty, z.object(fieldsOf(rules))),
  shape: shapeOf(rules),
});
