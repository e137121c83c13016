/** What a client wants to be told, as it travels: a publication's name and its arguments. Only a `Publication` makes it. */
export type Wanted = readonly [publication: string, ...args: unknown[]] & { readonly [made]: true };
declare const made: unique symbol;

/** The type of one argument; it has no value. */
export interface Argument<T = unknown> {
  readonly type?: { readonly of: T };
}

export const argument = <T>(): Argument<T> => ({});
/** An argument that may be left out. */
export const optional = <T>(): Argument<T | null | undefined> => ({});

type Types = Readonly<Record<string, Argument>>;
export type TypeOf<A> = A extends Argument<infer T> ? T : never;

/** The arguments by their names, as subscribers give them. */
type ArgumentsOf<A extends Types> = {
  readonly [Name in keyof A as undefined extends TypeOf<A[Name]> ? never : Name]: TypeOf<A[Name]>;
} & {
  readonly [Name in keyof A as undefined extends TypeOf<A[Name]> ? Name : never]?: TypeOf<A[Name]>;
};

type Given<A extends Types> = keyof A extends never
  ? []
  : Record<never, never> extends ArgumentsOf<A>
    ? [args?: ArgumentsOf<A>]
    : [args: ArgumentsOf<A>];

/** Live data by their name. The server answers it by `publish`, a client wants it by calling it. */
export interface Publication<A extends Types = Types> {
  (...args: Given<A>): Wanted;
  readonly publicationName: string;
  /** The names in the order in which the arguments travel. */
  readonly argumentNames: readonly (keyof A & string)[];
}

function declare(publicationName: string, types: Types): Publication {
  const argumentNames = Object.keys(types);
  const want = (given: Readonly<Record<string, unknown>> = {}) => {
    const args = argumentNames.map(name => given[name] ?? null);
    // A client that leaves an argument out and one that names nothing for it want the same.
    const count = args.findLastIndex(value => value !== null) + 1;
    return [publicationName, ...args.slice(0, count)] as unknown as Wanted;
  };
  return Object.assign(want, { publicationName, argumentNames }) as Publication;
}

/** Publications by their names, each with the types of its arguments in the order in which they travel. */
export const publications = <const Table extends Readonly<Record<string, Types>>>(table: Table) =>
  Object.fromEntries(Object.entries(table).map(([name, types]) => [name, declare(name, types)])) as unknown as {
    readonly [Name in keyof Table]: Publication<Table[Name]>;
  };
