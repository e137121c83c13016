/** Every stored record. Documents are immutable values: change one through its collection's `update`. */
export interface Document {
  _id: string;
}

export type Scalar = string | number | boolean | Date | null;

/**
 * What a filter may ask of one field. A bare value means equality, and `null` also matches an absent field.
 * Values compare only with values of their own type: 5 never equals "5".
 */
export type Condition<V = unknown> =
  | Comparable<V>
  | null
  | {
      in?: readonly (Comparable<V> | null)[];
      not?: Comparable<V> | null;
      gt?: Comparable<V>;
      gte?: Comparable<V>;
      lt?: Comparable<V>;
      lte?: Comparable<V>;
      /** The field is a list that holds this value, or is this very value. */
      has?: Exclude<Scalar, null>;
      /** The field is a list that begins with this value, or is this very value. */
      first?: Exclude<Scalar, null>;
      /** The field is a text with this text somewhere in it. */
      contains?: string;
    };

type Comparable<V> = unknown extends V ? Scalar : Extract<V, string | number | boolean | Date>;

/** Fields by name or dotted path, all of which have to hold. A path never leads through a list. */
export type Filter<T> = { [K in keyof T]?: Condition<T[K]> } & { [path: `${string}.${string}`]: Condition } & {
  or?: readonly Filter<T>[];
  and?: readonly Filter<T>[];
};

/** Fields by dotted path, in order of weight; equal ones keep the order of their `_id`. */
export type Sort<T> = { [K in keyof T]?: 1 | -1 } & { [path: `${string}.${string}`]: 1 | -1 };

/**
 * The paths to hand out: everything, these alone (with `_id`), or everything without these. "teams[].name" names a field
 * of the records in a list.
 */
export type Fields = 'all' | readonly string[] | { without: readonly string[] };

export interface FindOptions<T> {
  sort?: Sort<T>;
  limit?: number;
  skip?: number;
  fields?: Fields;
}

/** A document as it is handed to `insert`: the id may be left out. */
export type Fresh<T extends Document> = Omit<T, '_id'> & { _id?: string };

type Builtin = string | number | boolean | Date | null | undefined;

/** A document inside an update, where it may be changed in place. */
export type Draft<T> = T extends Builtin
  ? T
  : T extends readonly (infer Item)[]
    ? Draft<Item>[]
    : { -readonly [K in keyof T]: Draft<T[K]> };

/** Makes the document in an update the same as another state of it: fields that the other lacks go. */
export function replaceWith<T extends Document>(draft: Draft<T>, next: Omit<T, '_id'>): void {
  const record: Record<string, unknown> = draft;
  for (const field of Object.keys(record)) if (field !== '_id' && !(field in next)) delete record[field];
  Object.assign(record, next);
}
